/*
 * Takes a run from its recovered position into a new discovery session. The journals are checked
 * first, then the consent is used up, the device's readiness is checked and the service reserves
 * the run, each of these under the watch. Only after the reservation is the recovery adopted, and
 * the session starts with the fence and the settings that were reserved.
 */
import type { ResumeReservationCommand } from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { ensure } from '../run/ensure.ts';
import type { RunHooks } from '../run/run-hooks.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import { runDiscoverySession } from '../run-discovery-session.ts';
import type { JournalWatch } from './journal-watch.ts';
import { consumeConsent, type RecoveryAgent } from './recovery-agent.ts';
import { postResumeRuntime } from './recovery-commands.ts';

/**
 * Limits the use of the consent ticket alone; the readiness check and the reservation run under
 * the plain signal.
 */
const preparationLimitMs = 30_000;

type ResumeRuntimeOptions = {
  /** The recovery that has brought the run here. */
  recovery: Pick<ResumeReservationCommand, 'commandRef' | 'purpose' | 'interactionRef'>;
  fence: RunFence;
  selectedModel: string;
  probeId: string;
  consentTicket: string;
  watch: JournalWatch;
  /** Writes down that the run goes on from here. */
  adopt: () => void;
  hooks: RunHooks;
};

/** Goes on exploring a run that a recovery has prepared for it. */
export async function resumeRuntime(
  agent: RecoveryAgent,
  { recovery, fence, selectedModel, probeId, consentTicket, watch, adopt, hooks }: ResumeRuntimeOptions,
): Promise<SessionOutcome> {
  const { parts, record, journals, caller, signal } = agent;
  const { selection } = record;
  const intent = journals.assetJournal.intentSnapshot();
  ensure(intent?.selection.selectedModel === selectedModel, 'VERSION_CONFLICT');
  ensure(journals.nativeJournal.read()?.phase === 'ABSENT', 'ACTION_UNKNOWN');
  // Checked before the consent is used up, so that an epoch the run journal refuses does not cost
  // the user's ticket.
  journals.journal.assertRunnable(fence.executionEpoch);

  const limited = joinSignals(signal, timeLimit(preparationLimitMs));
  await watch.during(() => raceAbort(limited, () => consumeConsent(agent, 'discovery', consentTicket)));
  await watch.during(() => raceAbort(signal, () => parts.readiness.checkReadiness(selection, signal)));

  const command = { ...recovery, ...fence, selectedModel, probeId };
  const { reservation } = await watch.during(() => postResumeRuntime(caller, selection, command, signal));
  // If the application ends before this, the recovery stays unadopted and its command is sent
  // again. Adopting earlier would claim a runtime that the service may never have granted.
  adopt();
  // The adoption is a write of our own, so the watch has to take the journals in again or its next
  // check would fail.
  watch.refresh();

  const { run, agentId, deviceKeySnapshot, configurationHash, promptVersion } = reservation;
  const { runId, projectId, platform, packageSnapshot } = run;
  const identity = { runId, projectId, agentId, deviceKeySnapshot, platform, packageSnapshot };
  // The locale comes from the journaled intent, so the session keeps the run's own even if the
  // consent was asked in another language. The signal stands after the spreads and therefore wins
  // over any they might carry.
  return runDiscoverySession(
    parts.userAccess,
    agent.agentLender,
    { ...identity, ...fence },
    {
      ...parts.runtime,
      ...hooks,
      ...journals,
      signal,
      selection: {
        ...identity,
        selectedModel,
        configurationHash,
        promptVersion,
        probeId,
        locale: intent.selection.locale,
      },
    },
  );
}
