import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { sendUntilAnswered } from '../../core/http/send-again.ts';
import { isSameAccount } from '../../core/session/local-identity.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import { endRunAsUser } from '../ending/end-run-as-user.ts';
import { DiscoveryStopCoordinator } from '../ending/stop-coordinator.ts';
import type { AssetPlanJournal, AssetPlanSelection } from '../journals/asset-plan-journal.ts';
import { ensure } from '../run/ensure.ts';
import { lendWhenFree } from '../run/lend-when-free.ts';
import type { AgentLender, RunHooks } from '../run/run-hooks.ts';
import { fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { AssetCalls } from './asset-calls.ts';
import { runAssetPipeline } from './run-asset-pipeline.ts';

type AssetPhaseOptions = {
  journal: AssetPlanJournal;
  signal: AbortSignal;
  selection: AssetPlanSelection;
  packageSnapshot: string;
  getProbeId: (signal: AbortSignal) => Promise<string>;
  hooks: Pick<RunHooks, 'registerStop' | 'onUnanswered'>;
  transport?: Transport | undefined;
};

/** Makes the results of a run whose exploration is over and whose session has left the device. */
export async function runAssetPhase(
  agentLender: AgentLender,
  control: DiscoveryRunControl,
  run: DiscoveryRunSummary,
  options: AssetPhaseOptions,
): Promise<SessionOutcome> {
  const { journal, selection, hooks, transport } = options;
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
  const unregisterStop = hooks.registerStop(control.scope, (intent) => stop.cancel(intent));

  let refusal: DiscoveryErrorCode | null = null;
  const work = async (
    credential: ExecutionCredential,
    executionSignal: AbortSignal,
  ): Promise<SessionOutcome> => {
    const isAgentOfRun =
      isSameAccount(credential, scope) &&
      credential.agentId === scope.agentId &&
      credential.projectIds.includes(scope.projectId);
    ensure(isAgentOfRun, 'FORBIDDEN');
    const caller = { credential, runId: scope.runId, transport };
    const signal = joinSignals(lifetimeSignal, stopSwitch.signal, executionSignal);
    signal.throwIfAborted();
    const record = journal.prepare(selection);
    const { projectId, runId } = scope;
    const calls = new AssetCalls(
      caller,
      { projectId, runId, selectedModel: selection.selectedModel },
      signal,
    );
    const receipt = await runAssetPipeline({
      calls,
      record,
      getProbeId: () => options.getProbeId(signal),
      onUnwritten: (code) => {
        refusal ??= code;
      },
      signal,
    });
    signal.throwIfAborted();
    journal.recordCompletion(receipt);
    const errorCode = receipt.errorCode ?? (receipt.status === 'PARTIAL' ? refusal : null);
    return { outcome: receipt.status, cleanupConfirmed: true, errorCode };
  };
  try {
    const workSignal = joinSignals(lifetimeSignal, stopSwitch.signal);
    // Whatever is settled already is left alone when the work begins anew.
    const lender = lendWhenFree(agentLender, workSignal);
    return await sendUntilAnswered(workSignal, () =>
      raceAbort(workSignal, () => lender.withExecutionCredential(work)),
    );
  } catch (error) {
    if (!stop.wasRequested || lifetimeSignal.aborted) throw error;
    const { receipt, open } = await stop.finish();
    ensure(receipt !== null || open !== undefined, 'ACTION_UNKNOWN');
    if (open) hooks.onUnanswered();
    return await endRunAsUser(control, { fence, stop: open }, lifetimeSignal);
  } finally {
    stopSwitch.abort();
    unregisterStop();
    await stop.finish();
  }
}
