/*
 * Brings a run that was cut off while exploring to a point where it can explore again, and then
 * hands it to resumeRuntime. If the last recovery was adopted and the service still holds its
 * runtime, takeUpAdopted reuses it; otherwise recoverExploration cleans up the device and has a
 * new epoch begun. Both return a receipt, which fixes the new position, and a ticket for the
 * user's consent. Requests and receipts pass through the owner's journal, so that another crash on
 * the way can be picked up from there.
 */
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryExplorationResumeRequest } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { ExplorationResumeReceipt } from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import { agreesWithRun } from '../../../shared/contracts/discovery/run-fence.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import type { OpenRunRecord } from '../journals/owner-record.ts';
import { ensure } from '../run/ensure.ts';
import type { ResumeHooks } from '../run/run-hooks.ts';
import { currentFence, fenceOfRun, isBehind, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { EngineParts } from '../start/engine-parts.ts';
import { cleanupNativeForRecovery } from './cleanup-for-recovery.ts';
import { JournalWatch } from './journal-watch.ts';
import { askConsent, lookUpRun, type RecoveryAgent, withRecoveryAgent } from './recovery-agent.ts';
import { explorationRecoveryFence, postExplorationRecovery, postResumeRuntime } from './recovery-commands.ts';
import { resumeRuntime } from './resume-runtime.ts';

type Recovered = { receipt: ExplorationResumeReceipt; consentTicket: string };

/** Goes on exploring after the application has ended in the middle of a run. */
export function resumeExplorationRecovery(
  parts: EngineParts,
  owner: DiscoveryOwnerJournal,
  record: OpenRunRecord,
  { selectedModel, probeId, locale }: DiscoveryExplorationResumeRequest,
  callSignal: AbortSignal,
  hooks: ResumeHooks,
): Promise<SessionOutcome> {
  return withRecoveryAgent(parts, record, callSignal, async (agent) => {
    const { journals, signal } = agent;
    // A local check, done before the first request: a run whose results are already planned is not
    // for exploring.
    const intent = requireIntent(agent, selectedModel);
    const language = locale ?? intent.locale;
    assertExploring(await lookUpRun(agent));

    // The order matters: a fresh recovery would begin another epoch and give up a runtime that
    // could still be used.
    const { receipt, consentTicket } =
      (await takeUpAdopted(agent, owner, { selectedModel, probeId, language })) ??
      (await recoverExploration(agent, owner, language));
    hooks.onRunning();
    return resumeRuntime(agent, {
      recovery: { commandRef: receipt.commandRef },
      fence: explorationRecoveryFence(receipt),
      selectedModel,
      probeId,
      consentTicket,
      watch: new JournalWatch(owner, journals, signal),
      // Called by resumeRuntime once the service has reserved the run. From then on a further
      // crash is handled by takeUpAdopted first.
      adopt: () => owner.adoptExplorationRecovery(record.runId, receipt),
      hooks,
    });
  });
}

/** How the results of the run are to be made; none of them may have been begun. */
export function requireIntent({ journals }: RecoveryAgent, selectedModel?: string) {
  // Without a selectedModel the journaled one is compared with itself, so any model passes. A
  // missing intent fails on the mode.
  const selection = journals.assetJournal.intentSnapshot()?.selection;
  const isOpen =
    selection?.mode === 'MODEL' &&
    selection.selectedModel === (selectedModel ?? selection.selectedModel) &&
    journals.assetJournal.snapshot() === null;
  ensure(isOpen, 'VERSION_CONFLICT');
  return selection;
}

const assertExploring = ({ status }: DiscoveryRunSummary) =>
  ensure(status === 'PREPARING' || status === 'EXPLORING', 'VERSION_CONFLICT');

/** Takes up the last recovery, if it had got as far as a runtime that the service still holds. */
async function takeUpAdopted(
  agent: RecoveryAgent,
  owner: DiscoveryOwnerJournal,
  choice: { selectedModel: string; probeId: string; language: Language },
): Promise<Recovered | undefined> {
  const { record, journals, caller, signal } = agent;
  const { selection, runId } = record;
  const last = record.explorationRecovery;
  if (!last?.adopted) return undefined;
  // Sends the journaled request again unchanged, to get the receipt of the same recovery rather
  // than a new one.
  const receipt = await postExplorationRecovery(caller, selection.projectId, last.request, signal);
  owner.recordExplorationRecoveryReceipt(runId, receipt);
  // The answer to a repeated command may be marked as replayed. The mark is cleared for the
  // comparison, so that the receipt is judged as a first answer would be.
  const isCurrent = agreesWithRun({ ...receipt, replayed: false });
  if (!isCurrent || journals.nativeJournal.read()?.phase !== 'ABSENT') return undefined;
  const { selectedModel, probeId, language } = choice;
  const fence = explorationRecoveryFence(receipt);
  const command = { commandRef: receipt.commandRef, ...fence, selectedModel, probeId };
  try {
    // Asks only whether the reservation still stands; the reply is dropped, and resumeRuntime
    // sends the same command later.
    await postResumeRuntime(caller, selection, command, signal);
  } catch (error) {
    // A lost lease leaves the way open for a fresh recovery. Any other failure says nothing about
    // the runtime, so it is passed on.
    if (error instanceof DiscoveryContractError && error.code === 'LEASE_LOST') return undefined;
    throw error;
  }
  return { receipt, consentTicket: await askConsent(agent, 'discovery', language) };
}

/** Frees the device from the dead session and has the service begin a new epoch of the run. */
async function recoverExploration(
  agent: RecoveryAgent,
  owner: DiscoveryOwnerJournal,
  language: Language,
): Promise<Recovered> {
  const { record, journals, caller, signal } = agent;
  const { runId, selection } = record;
  // The cleanup comes before the watch is made, because it changes the native journal and the
  // watch would take that for somebody else's write.
  if (journals.nativeJournal.read()?.phase !== 'ABSENT') {
    await cleanupNativeForRecovery(agent, 'EXPLORATION_RECOVERY', language);
  }
  const watch = new JournalWatch(owner, journals, signal);
  // Read anew, since takeUpAdopted may have added a receipt after the record was taken.
  const last = owner.read()?.explorationRecovery;
  const lookUp = async () => {
    const run = await watch.during(() => lookUpRun(agent));
    const fence = fenceOfRun(run);
    // A run that is behind the last receipt contradicts what the service has already confirmed.
    ensure(!last?.receipt || !isBehind(fence, currentFence(last.receipt)), 'VERSION_CONFLICT');
    return { run, fence };
  };
  // The run is looked up on both sides of the question to the user, who may take a while. Status
  // and fence must be the same afterwards, or the consent would be for a run that has moved.
  const before = await lookUp();
  const consentTicket = await watch.during(() => askConsent(agent, 'discovery', language));
  const { run, fence } = await lookUp();
  ensure(run.status === before.run.status && isSameFence(fence, before.fence), 'VERSION_CONFLICT');

  // A command that may have reached the service goes out again as it was.
  const isUnsettled = last && !last.adopted;
  if (!isUnsettled) assertExploring(run);
  // Say the lost command expected version 7 and the service is now at 8: the repeat still says 7,
  // because a command with 8 would be a different one. An adopted recovery is finished, so a new
  // one starts from the present fence.
  const { expectedRunVersion, executionEpoch } = isUnsettled ? last.request : fence;
  // Goes into the journal before it is sent, so a crash during the request leaves the command
  // there to be repeated.
  const command = owner.prepareExplorationRecovery(runId, { expectedRunVersion, executionEpoch });
  const receipt = await postExplorationRecovery(caller, selection.projectId, command, signal);
  owner.recordExplorationRecoveryReceipt(runId, receipt);
  return { receipt, consentTicket };
}
