import {
  HelperCleanupRequest,
  HelperCleanupResult,
} from '../../../shared/contracts/devices/android-helpers.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { LocalIdentity } from '../../core/session/local-identity.ts';
import type { SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { longestVault, VaultFile } from '../../core/vaults/vault-file.ts';
import type { AndroidHelperMaintenance } from '../android/android-helper-maintenance.ts';
import { HelperCleanupInterrupted } from '../android/helper-cleanup-interrupted.ts';
import type { HelperSnapshot } from '../android/helper-snapshot.ts';
import {
  beginEntry,
  HelperBaselineEntry,
  HelperScope,
  hasTraces,
  observeEntry,
  ownTraces,
  recheckEntry,
} from './helper-baseline-entry.ts';

/** Proves that an account is signed in, until it is disposed of. */
export type HelperGrant = { assertCurrent: () => void; dispose: () => void };

type AndroidHelperBaselinesOptions = {
  store: SecureJsonStore;
  authorize: (scope: HelperScope, signal: AbortSignal) => Promise<HelperGrant>;
  device: (deviceId: string) => Pick<AndroidHelperMaintenance, 'snapshot' | 'cleanup'>;
  /** Whether the running automation server changes on a device only what is known. */
  auditedDriver: () => Promise<boolean>;
  /** Fails with `BUSY` while anything uses the device. */
  assertIdle: (deviceId: string, signal: AbortSignal) => Promise<void>;
  confirm: (request: HelperCleanupRequest, signal: AbortSignal) => Promise<boolean>;
};

type EntryKey = { scope: HelperScope; baseline: { inventory: { deviceId: string } } };

const keyOf = ({ scope, baseline }: EntryKey) =>
  JSON.stringify([scope.serverUrl, scope.userId, baseline.inventory.deviceId]);

const noteMs = 30_000;
const cleanupMs = 120_000;
const storageUnavailable = () => new Error('STORAGE_UNAVAILABLE');

/**
 * Notes what each device was like before an account first automated it, and what its sessions left there, so that
 * a clean-up takes back only that. One piece of work at a time.
 */
export class AndroidHelperBaselines {
  readonly #options: AndroidHelperBaselinesOptions;
  readonly #file: VaultFile<EntryKey, HelperBaselineEntry>;
  #isBusy = false;

  constructor(options: AndroidHelperBaselinesOptions) {
    this.#options = options;
    this.#file = new VaultFile(options.store, {
      entry: HelperBaselineEntry,
      keyOf,
      unavailable: storageUnavailable,
    });
  }

  get isBusy(): boolean {
    return this.#isBusy;
  }

  async prepare(identity: LocalIdentity, deviceId: string, signal: AbortSignal) {
    const scope = HelperScope.parse(identity);
    const key = { scope, baseline: { inventory: { deviceId } } };

    await this.#whileGranted(scope, joinSignals(signal, timeLimit(noteMs)), async (grant, limited) => {
      const entry = this.#file.find(key);
      const others = makeRoom(this.#file.readOthers(key));
      const isAudited = await raceAbort(limited, this.#options.auditedDriver);
      const snapshot = await this.#readDevice(deviceId, grant, limited);
      const next = entry ? recheckEntry(entry, snapshot, isAudited) : beginEntry(scope, snapshot, isAudited);
      this.#file.write([...others, next]);
    });

    return (afterSignal: AbortSignal) =>
      this.#whileGranted(scope, joinSignals(afterSignal, timeLimit(noteMs)), async (grant, limited) => {
        const entry = this.#file.find(key);
        if (!entry) throw storageUnavailable();
        const snapshot = await this.#readDevice(deviceId, grant, limited);
        this.#file.write([...this.#file.readOthers(key), observeEntry(entry, snapshot)]);
      });
  }

  /** Never fails: the reply tells every failure. */
  async cleanup(argument: HelperCleanupRequest): Promise<HelperCleanupResult> {
    const { data: request } = HelperCleanupRequest.safeParse(argument);
    if (!request) return { ok: false, code: 'FAILED' };
    try {
      return await this.#whileGranted(request.scope, timeLimit(cleanupMs), (grant, signal) =>
        this.#cleanUp(request, grant, signal),
      );
    } catch (error) {
      const message = error instanceof Error ? error.message : '';
      const code = (['STORAGE_UNAVAILABLE', 'BUSY'] as const).find((known) => known === message);
      return { ok: false, code: code ?? 'FAILED' };
    }
  }

  async #cleanUp(
    request: HelperCleanupRequest,
    grant: HelperGrant,
    signal: AbortSignal,
  ): Promise<HelperCleanupResult> {
    const { assertIdle, confirm, device } = this.#options;
    const { deviceId, scope } = request;
    const entry = this.#file.find({ scope, baseline: { inventory: { deviceId } } });
    if (!entry) return { ok: true, deviceId, baseline: false, results: [] };
    if (entry.manualReason) {
      const results = [{ item: entry.manualReason, status: 'MANUAL_CHECK_REQUIRED' as const }];
      return { ok: true, deviceId, baseline: true, results };
    }
    await assertIdle(deviceId, signal);
    if (!(await raceAbort(signal, () => confirm(request, signal)))) return { ok: false, code: 'CANCELLED' };

    async function guard(): Promise<void> {
      signal.throwIfAborted();
      grant.assertCurrent();
      await assertIdle(deviceId, signal);
      grant.assertCurrent();
    }
    await guard();
    const observed = ownTraces(entry);
    const results = await device(deviceId)
      .cleanup({ baseline: entry.baseline, ...(observed && { observed }), signal, guard })
      .catch(resultsUntilInterruption);
    grant.assertCurrent();
    if (results.every(({ status }) => status !== 'FAILED')) {
      this.#file.write([...this.#file.readOthers(entry), { ...entry, cleanedUp: true }]);
    }
    return HelperCleanupResult.parse({ ok: true, deviceId, baseline: true, results });
  }

  async #readDevice(deviceId: string, grant: HelperGrant, signal: AbortSignal): Promise<HelperSnapshot> {
    const snapshot = await this.#options.device(deviceId).snapshot(signal);
    grant.assertCurrent();
    signal.throwIfAborted();
    return snapshot;
  }

  async #whileGranted<Result>(
    scope: HelperScope,
    signal: AbortSignal,
    work: (grant: HelperGrant, signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    if (this.#isBusy) throw new Error('BUSY');
    this.#isBusy = true;
    let grant: HelperGrant | undefined;
    try {
      grant = await this.#options.authorize(scope, signal);
      return await work(grant, signal);
    } finally {
      grant?.dispose();
      this.#isBusy = false;
    }
  }
}

/**
 * Leaves a place free for one more device. A phone on wireless debugging has a new address each day, so the device that
 * was longest unused gives way, but none that still has something to clean up.
 */
function makeRoom(entries: HelperBaselineEntry[]): HelperBaselineEntry[] {
  if (entries.length < longestVault) return entries;
  // Every use puts its entry at the end.
  const unneeded = entries.findIndex((entry) => !hasTraces(entry));
  if (unneeded < 0) throw storageUnavailable();
  return entries.toSpliced(unneeded, 1);
}

/** Returns what was cleaned up before an interruption, as that is not undone. */
function resultsUntilInterruption(error: unknown) {
  if (error instanceof HelperCleanupInterrupted) return error.results;
  throw error;
}
