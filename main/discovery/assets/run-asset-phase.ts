import { isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isSameAccount } from '../../core/session/local-identity.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import { reportSessionCleanup } from '../ending/settle-run.ts';
import { DiscoveryStopCoordinator, type StopSummary } from '../ending/stop-coordinator.ts';
import type { AssetPlanJournal, AssetPlanSelection } from '../journals/asset-plan-journal.ts';
import { ensure } from '../run/ensure.ts';
import type { AgentLender, RegisterStop } from '../run/run-hooks.ts';
import { fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { AssetCalls } from './asset-calls.ts';
import { runAssetPipeline } from './run-asset-pipeline.ts';

const reportLimitMs = 5000;

type AssetPhaseOptions = {
  journal: AssetPlanJournal;
  signal: AbortSignal;
  selection: AssetPlanSelection;
  packageSnapshot: string;
  getProbeId: (signal: AbortSignal) => Promise<string>;
  registerStop: RegisterStop;
  transport?: Transport | undefined;
};

/** Makes the results of a run whose exploration is over and whose session has left the device. */
export async function runAssetPhase(
  agentLender: AgentLender,
  control: DiscoveryRunControl,
  run: DiscoveryRunSummary,
  options: AssetPhaseOptions,
): Promise<SessionOutcome> {
  const { journal, selection, transport } = options;
  const { scope } = journal;
  const isOwn =
    run.isOwner &&
    run.status === 'FINALIZING' &&
    isSameRun(run, scope) &&
    isSameRun(control.scope, scope) &&
    isSameAccount(control.identity, scope) &&
    run.selectedModel === selection.selectedModel &&
    run.packageSnapshot === options.packageSnapshot;
  ensure(isOwn, 'FORBIDDEN');
  let fence = fenceOfRun(run);
  ensure(isSameFence(fence, selection), 'VERSION_CONFLICT');

  const lifetimeSignal = joinSignals(options.signal, control.signal);
  lifetimeSignal.throwIfAborted();
  const stopSwitch = new AbortController();
  const stop = new DiscoveryStopCoordinator({
    scope: control.scope,
    control,
    lifetimeSignal,
    retireAndDrain: async () => stopSwitch.abort(),
    fence: () => fence,
    adoptStopFence: (next) => {
      fence = next;
    },
  });
  const unregisterStop = options.registerStop(control.scope, (intent) => stop.cancel(intent));

  const work = async (
    credential: ExecutionCredential,
    executionSignal: AbortSignal,
  ): Promise<SessionOutcome> => {
    const isAgentOfRun =
      isSameAccount(credential, scope) &&
      credential.agentId === scope.agentId &&
      credential.projectIds.includes(scope.projectId);
    ensure(isAgentOfRun, 'FORBIDDEN');
    const caller = { credential, runId: scope.runId, transport, sendsAgain: true };
    const signal = joinSignals(lifetimeSignal, stopSwitch.signal, executionSignal);
    try {
      signal.throwIfAborted();
      const record = journal.prepare(selection);
      const { projectId, runId } = scope;
      const calls = new AssetCalls(
        caller,
        { projectId, runId, selectedModel: selection.selectedModel },
        signal,
      );
      const receipt = await runAssetPipeline({ calls, record, getProbeId: () => options.getProbeId(signal) });
      signal.throwIfAborted();
      journal.recordCompletion(receipt);
      return { outcome: receipt.status, cleanupConfirmed: true, errorCode: receipt.errorCode };
    } catch (error) {
      if (!stop.wasRequested) throw error;
      const cancelled = cancelledFence(await stop.finish());
      const report = { projectId: scope.projectId, ...cancelled, sessionCleanupConfirmed: true } as const;
      const limit = joinSignals(lifetimeSignal, executionSignal, timeLimit(reportLimitMs));
      await raceAbort(limit, () => reportSessionCleanup(caller, report, limit));
      return { outcome: 'CANCELLED', cleanupConfirmed: true, errorCode: null };
    }
  };
  try {
    return await raceAbort(lifetimeSignal, () => agentLender.withExecutionCredential(work));
  } finally {
    stopSwitch.abort();
    unregisterStop();
    await stop.finish();
  }
}

/** The position at which the service has cancelled the run. Fails if it has not. */
function cancelledFence({ receipt }: StopSummary): RunFence {
  const { run, currentCancellation } = receipt ?? {};
  const isCancelled =
    run?.status === 'CANCELLED' &&
    currentCancellation?.acceptedRunVersion === run.version &&
    currentCancellation.executionEpoch === run.executionEpoch;
  ensure(isCancelled, 'ACTION_UNKNOWN');
  return fenceOfRun(run);
}
