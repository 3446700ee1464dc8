import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { RecoveryCheckReply } from '../../../shared/contracts/discovery/recovery-operations.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { ensure, isSameRecord } from '../run/ensure.ts';
import { postToRun } from '../service/post-to-run.ts';
import { cleanupNativeSession } from './cleanup-native-session.ts';
import { askConsent, consumeConsent, lookUpRun, type RecoveryAgent } from './recovery-agent.ts';

type Purpose = 'EXPLORATION_RECOVERY' | 'WAITING_RECOVERY';

/** Ends the session that the run has left on its device, while the service lets the run be taken up again. */
export async function cleanupNativeForRecovery(
  agent: RecoveryAgent,
  purpose: Purpose,
  language: Language,
): Promise<void> {
  const { parts, record, journals, caller } = agent;
  const journal = journals.nativeJournal;
  let last: unknown;

  await cleanupNativeSession({
    journal,
    signal: agent.signal,
    transport: parts.runtime.transport,
    async authorize(signal) {
      const run = await lookUpRun({ ...agent, signal });
      ensure(mayBeTakenUp(run, purpose), 'VERSION_CONFLICT');
      const { version, executionEpoch, status, selectedModel, interaction } = run;
      const position = [
        version,
        executionEpoch,
        status,
        selectedModel,
        purpose === 'WAITING_RECOVERY' && interaction,
      ];
      ensure(last === undefined || isSameRecord(position, last), 'VERSION_CONFLICT');
      last = position;
      const check = { expectedRunVersion: version, executionEpoch, purpose };
      const reply = await postToRun(caller, 'recovery', check, RecoveryCheckReply, signal);
      ensure(reply.purpose === purpose && confirmsRun(reply, run, record.selection), 'VERSION_CONFLICT');
      if (journal.read()?.phase !== 'ABSENT') await parts.readiness.checkDevice(record.selection, signal);
    },
    async confirm() {
      await consumeConsent(
        agent,
        'discovery-recovery',
        await askConsent(agent, 'discovery-recovery', language),
      );
    },
  });
}

function mayBeTakenUp(
  { status, interaction, executionEpoch }: DiscoveryRunSummary,
  purpose: Purpose,
): boolean {
  if (purpose === 'EXPLORATION_RECOVERY') return status === 'PREPARING' || status === 'EXPLORING';
  return (
    status === 'WAITING_USER' &&
    interaction?.status === 'PENDING' &&
    interaction.executionEpoch === executionEpoch
  );
}

/** Whether the service, asked about a left run, speaks of the same run on the same device. */
export const confirmsRun = (
  reply: RecoveryCheckReply,
  run: DiscoveryRunSummary,
  selection: DiscoverySelection,
): boolean =>
  reply.runId === run.runId &&
  reply.expectedRunVersion === run.version &&
  reply.executionEpoch === run.executionEpoch &&
  reply.status === run.status &&
  reply.projectId === selection.projectId &&
  reply.agentId === selection.agentId &&
  reply.deviceId === selection.deviceId &&
  reply.deviceKeySnapshot === selection.deviceKeySnapshot &&
  reply.platform === selection.platform &&
  reply.packageSnapshot === selection.packageSnapshot;
