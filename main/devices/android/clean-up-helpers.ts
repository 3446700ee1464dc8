import {
  ANDROID_HELPER_PACKAGES,
  type HelperCleanupItem,
} from '../../../shared/contracts/devices/android-helpers.ts';
import { HelperCleanupInterrupted } from './helper-cleanup-interrupted.ts';
import type { HelperDevice } from './helper-device.ts';
import { type HelperSnapshot, isSameDevice, isSingleUser } from './helper-snapshot.ts';
import {
  type Judgement,
  judgeHelperApp,
  judgeHelperChanges,
  type Restoration,
} from './judge-helper-changes.ts';
import { readHelperSnapshot } from './read-helper-snapshot.ts';

export type HelperCleanup = {
  baseline: HelperSnapshot;
  observed?: HelperSnapshot;
  signal: AbortSignal;
  /** Fails when the device may no longer be touched; asked before every change. */
  guard: () => Promise<void>;
};

/**
 * Undoes the helpers' changes since the baseline one by one. It stops at the first change that cannot be undone, as the
 * same fault would spoil the rest too.
 */
export async function cleanUpHelpers(
  device: HelperDevice,
  { baseline, observed, signal, guard }: HelperCleanup,
): Promise<HelperCleanupItem[]> {
  if (!isSingleUser(baseline)) throw new Error('ANDROID_HELPERS_USER_UNSUPPORTED');
  const results: HelperCleanupItem[] = [];

  async function readSnapshot(): Promise<HelperSnapshot> {
    const snapshot = await readHelperSnapshot(device, signal);
    if (!isSingleUser(snapshot) || !isSameDevice(snapshot, baseline))
      throw new Error('ANDROID_HELPERS_DEVICE_CHANGED');
    return snapshot;
  }

  async function restore({ command, success, isStillChanged, isRestored }: Restoration) {
    signal.throwIfAborted();
    await guard();
    const before = await readSnapshot();
    if (!isStillChanged(before)) return isRestored(before) ? 'ALREADY_CLEAN' : 'PRESERVED_CHANGED';
    await device.run(command, signal);
    if (!isRestored(await readSnapshot())) throw new Error('ANDROID_HELPERS_NOT_RESTORED');
    return success;
  }

  async function settle(item: string, judge: () => Judgement | Promise<Judgement>): Promise<void> {
    try {
      const judgement = await judge();
      const status = typeof judgement === 'string' ? judgement : await restore(judgement);
      results.push({ item, status });
    } catch {
      throw new HelperCleanupInterrupted([...results, { item, status: 'FAILED' }]);
    }
  }

  const current = await readSnapshot();
  for (const [item, judgement] of judgeHelperChanges({ baseline, observed, current }))
    await settle(item, () => judgement);
  for (const packageName of ANDROID_HELPER_PACKAGES.toReversed())
    await settle(packageName, async () =>
      judgeHelperApp(packageName, { baseline, observed, current: await readSnapshot() }),
    );
  return results;
}
