import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import type { DecodePicture } from '../../core/picture.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import type { DiscoveryActionJournal } from '../journals/action-journal.ts';
import { runLivePreview } from '../preview/live-preview.ts';
import { systemClock } from '../run/clock.ts';
import { coded, ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import type { PreviewSink, PreviewTelemetry } from '../run/preview-sink.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import { ExplorationSelection } from '../run/session-records.ts';
import { DiscoveryDeviceSession } from './device-session.ts';
import { ExplorationSegment, type SegmentResult } from './exploration-segment.ts';
import type { WaysOut } from './ways-out.ts';

export type SegmentRuntimeOptions = {
  journal: DiscoveryActionJournal;
  telemetry: PreviewTelemetry;
  getFreshProbeId: (signal: AbortSignal) => Promise<string>;
  decodePicture: DecodePicture;
  waysOut: WaysOut;
  transport?: Transport | undefined;
  storage?: typeof fetch | undefined;
};

/** Explores until the AI has a question or is done, while the run's time lasts. */
export async function runExplorationSegment(
  given: ExplorationSelection,
  context: RuntimeContext,
  options: SegmentRuntimeOptions,
): Promise<SegmentResult> {
  const selection = parseOrFail(ExplorationSelection, given);
  const { credential, driver } = context;
  const { journal, telemetry, getFreshProbeId, transport, storage } = options;
  const { agentId, projectId, runId, executionEpoch, packageSnapshot: appPackage } = selection;
  const platform = selection.platform === 'IOS' ? 'ios' : 'android';
  const binding = driver.getDeviceBinding();
  const deviceId = selection.deviceKeySnapshot;
  ensure(binding.platform === platform && binding.deviceId === deviceId, 'DEVICE_DISCONNECTED');
  const { serverUrl, userId } = credential;
  const isOwnJournal = isSameRecord(journal.scope, { serverUrl, userId, agentId, projectId, runId });
  ensure(
    credential.agentId === agentId && credential.projectIds.includes(projectId) && isOwnJournal,
    'FORBIDDEN',
  );

  const deadline = performance.now() + selection.remainingActiveMs;
  const isOverTime = () => performance.now() >= deadline;
  const timeUp = new AbortController();
  // Also a write that is cut off says by this that the run has come to its limit.
  const cancelTimeUp = systemClock.after(selection.remainingActiveMs, () =>
    timeUp.abort(new DiscoveryContractError('QUOTA_EXCEEDED')),
  );
  const signal = joinSignals(context.signal, timeUp.signal);
  const device = new DiscoveryDeviceSession({
    platform,
    deviceId,
    appPackage,
    driver,
    signal,
    decodePicture: options.decodePicture,
    waysOut: options.waysOut,
    async assertLease(commandSignal) {
      commandSignal.throwIfAborted();
      await context.beforeCommand();
      commandSignal.throwIfAborted();
    },
  });
  const owner = { serverUrl, userId, projectId, runId, executionEpoch };
  const preview = openPreview(() => telemetry.open(owner, signal));
  const beforeCommand = async () => context.lease.assertHeld();
  const stopPreview =
    preview && runLivePreview({ driver, appId: appPackage, beforeCommand, signal }, preview);
  try {
    const caller = { credential, runId, transport, sendsAgain: true };
    const segment = new ExplorationSegment({
      selection,
      context,
      caller,
      journal,
      device,
      preview,
      signal,
      isOverTime,
      getFreshProbeId,
      storage,
    });
    return await segment.explore();
  } catch (error) {
    const isPrivate = error instanceof DiscoveryContractError && error.code === 'PRIVACY_BLOCKED';
    if (isPrivate) preview?.close(true);
    if (isOverTime()) throw coded(error, 'QUOTA_EXCEEDED');
    throw coded(error, context.signal.aborted ? 'LEASE_LOST' : 'INTERNAL_ERROR');
  } finally {
    cancelTimeUp();
    await stopPreview?.();
    preview?.close();
    device.invalidate();
  }
}

/** A run goes on whether or not it can be watched. */
function openPreview(open: () => PreviewSink): PreviewSink | undefined {
  try {
    return open();
  } catch {
    return undefined;
  }
}
