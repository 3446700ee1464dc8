/*
 * Picks up the making of results from the asset journal, without touching the phone. The journal
 * must hold a plan or at least an intent for the chosen model, and the native journal must say
 * that no session is left. The run is then looked up and checked at the service, with a watch on
 * the journals around both requests, before the asset phase starts from the run's present fence.
 */
import type { DiscoveryResumeRequest } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import { RecoveryCheckReply } from '../../../shared/contracts/discovery/recovery-operations.ts';
import { runAssetPhase } from '../assets/run-asset-phase.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import { ensure } from '../run/ensure.ts';
import type { RunHooks } from '../run/run-hooks.ts';
import { fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import { postToRun } from '../service/post-to-run.ts';
import { createProbeTokenManager } from '../session/probe-token-manager.ts';
import { confirmsRun } from './cleanup-for-recovery.ts';
import { JournalWatch } from './journal-watch.ts';
import { lookUpRun, type RecoveryAgent } from './recovery-agent.ts';

type ResumeAssetsOptions = Pick<DiscoveryResumeRequest, 'selectedModel' | 'probeId'> & {
  owner: DiscoveryOwnerJournal;
  hooks: RunHooks;
  /** Runs just before the work begins, when the run has proved to be the expected one. */
  beforeStage?: (run: DiscoveryRunSummary) => void;
};

/** Goes on with the results of a run whose exploration was over when the application ended. */
export async function resumeAssetPhase(
  agent: RecoveryAgent,
  { selectedModel, probeId, owner, hooks, beforeStage }: ResumeAssetsOptions,
): Promise<SessionOutcome> {
  const { parts, record, journals, caller, signal } = agent;
  const { selection, runId } = record;
  const { assetJournal, nativeJournal } = journals;
  const plan = assetJournal.snapshot();
  const intent = assetJournal.intentSnapshot();
  // A plan goes before an intent, as it is the later stage. With neither, intended is undefined
  // and the model check below fails.
  const intended = plan ?? intent;
  // If both are there, their command references must match, or the journal would mix the work of
  // two runs.
  const isOfOneRun =
    !plan ||
    !intent ||
    (plan.planCommandRef === intent.planCommandRef && plan.finishCommandRef === intent.finishCommandRef);
  ensure(intended?.selection.selectedModel === selectedModel && isOfOneRun, 'VERSION_CONFLICT');
  ensure(nativeJournal.read()?.phase === 'ABSENT', 'ACTION_UNKNOWN');

  // Nothing is awaited between the reads above and this snapshot, so the checked values are the
  // ones being watched.
  const watch = new JournalWatch(owner, journals, signal);
  const run = await watch.during(() => lookUpRun(agent));
  const fence = fenceOfRun(run);
  // A plan is tied to a fence and must match the run's. An intent alone has none to compare, so
  // the status and model decide.
  const isExpected =
    run.status === 'FINALIZING' &&
    run.selectedModel === selectedModel &&
    (!plan || isSameFence(plan.selection, fence));
  ensure(isExpected, 'VERSION_CONFLICT');
  const reply = await watch.during(() => postToRun(caller, 'recovery', fence, RecoveryCheckReply, signal));
  ensure(confirmsRun(reply, run, selection), 'VERSION_CONFLICT');
  beforeStage?.(run);

  const control = parts.userAccess.createDiscoveryUserControl(
    { projectId: selection.projectId, runId },
    signal,
  );
  const { packageSnapshot } = selection;
  const probed = { probeId, selectedModel, packageSnapshot };
  try {
    // The await matters: without it the finally block would dispose of the control while the phase
    // still needs it.
    return await runAssetPhase(agent.agentLender, control, run, {
      journal: assetJournal,
      signal,
      selection: { ...fence, ...withoutFence(intended.selection) },
      packageSnapshot,
      getProbeId: createProbeTokenManager(parts.userAccess, control, probed).ensureFresh,
      hooks,
      transport: parts.runtime.transport,
    });
  } finally {
    control.dispose();
  }
}

/**
 * Picks the four choices by name, so that no version or epoch from a journaled plan can override
 * the fence spread before them.
 */
function withoutFence({ mode, locale, selectedModel, screensOnlyOnFailure }: Intended) {
  return { mode, locale, selectedModel, screensOnlyOnFailure };
}
type Intended = NonNullable<
  ReturnType<RecoveryAgent['journals']['assetJournal']['intentSnapshot']>
>['selection'];
