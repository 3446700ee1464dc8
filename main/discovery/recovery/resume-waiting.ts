import { randomUUID } from 'node:crypto';
import type { WaitingResumeRequest } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { InteractionResolutionReceipt } from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { DiscoveryOwnerJournal } from '../journals/owner-journal.ts';
import { fenceOfAnswer, type OpenRunRecord } from '../journals/owner-record.ts';
import { answerOf, WaitingAnswerChoice } from '../journals/waiting-answer-choice.ts';
import { assertPrivateAnswer } from '../journals/waiting-recovery-receipt.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import type { ResumeHooks } from '../run/run-hooks.ts';
import { currentFence, fenceOfRun, isBehind, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { EngineParts } from '../start/engine-parts.ts';
import { cleanupNativeForRecovery } from './cleanup-for-recovery.ts';
import { JournalWatch } from './journal-watch.ts';
import {
  askConsent,
  consumeConsent,
  lookUpRun,
  type RecoveryAgent,
  withRecoveryAgent,
} from './recovery-agent.ts';
import { postWaitingRecovery, waitingRecoveryFence } from './recovery-commands.ts';
import { resumeAssetPhase } from './resume-asset-phase.ts';
import { requireIntent } from './resume-exploration.ts';
import { resumeRuntime } from './resume-runtime.ts';

/** Answers the question that was open when the application ended, and goes on as the answer says. */
export function resumeWaitingRecovery(
  parts: EngineParts,
  owner: DiscoveryOwnerJournal,
  record: OpenRunRecord,
  { locale, ...request }: WaitingResumeRequest,
  callSignal: AbortSignal,
  hooks: ResumeHooks,
): Promise<SessionOutcome> {
  return withRecoveryAgent(parts, record, callSignal, async (agent) => {
    const { journals, signal, start } = agent;
    const { runId } = record;
    const { selectedModel, ...intent } = requireIntent(agent);
    const language = locale ?? intent.locale;
    const choice = choiceOf(request);
    assertPrivateAnswer(choice.answer.answer);

    const run = await lookUpRun(agent);
    ensure(isJournaled(owner, choice) || isOpenQuestion(run, choice), 'VERSION_CONFLICT');
    if (journals.nativeJournal.read()?.phase !== 'ABSENT') {
      ensure(run.status === 'WAITING_USER', 'ACTION_UNKNOWN');
      await cleanupNativeForRecovery(agent, 'WAITING_RECOVERY', language);
    }
    const reply = await sendAnswer(agent, owner, choice, language);
    const { status, ...fence } = waitingRecoveryFence(reply);

    const assertAnswered = async () => {
      const answered = await lookUpRun(agent);
      const isAnswered =
        answered.status === status &&
        isSameFence(fenceOfRun(answered), fence) &&
        answered.interaction?.interactionRef === choice.interactionRef &&
        answered.interaction.version === 2 &&
        answered.interaction.status === reply.resolution.interaction.status;
      ensure(isAnswered, 'VERSION_CONFLICT');
    };
    await assertAnswered();
    const { probeId } = await start.probeModel(selectedModel, randomUUID(), signal);
    await assertAnswered();

    const adopt = () => void owner.adoptWaitingRecovery(runId, reply);
    if (status === 'FINALIZING') {
      hooks.onAssetStage();
      return resumeAssetPhase(agent, {
        selectedModel,
        probeId,
        owner,
        hooks,
        beforeStage: (found) => {
          ensure(isSameFence(fenceOfRun(found), fence), 'VERSION_CONFLICT');
          adopt();
        },
      });
    }
    const consentTicket = await askConsent(agent, 'discovery', language);
    await assertAnswered();
    hooks.onRunning();
    return resumeRuntime(agent, {
      recovery: {
        commandRef: reply.commandRef,
        purpose: 'WAITING_RECOVERY',
        interactionRef: choice.interactionRef,
      },
      fence,
      selectedModel,
      probeId,
      consentTicket,
      watch: new JournalWatch(owner, journals, signal),
      adopt,
      hooks,
    });
  });
}

const choiceOf = ({
  executionEpoch,
  interactionRef,
  expectedRunVersion,
  interactionVersion,
  action,
  answer,
}: Omit<WaitingResumeRequest, 'locale'>): WaitingAnswerChoice =>
  parseOrFail(WaitingAnswerChoice, {
    executionEpoch,
    interactionRef,
    answer: { expectedRunVersion, interactionVersion, action, answer },
  });

/** Whether this answer was given before and may have reached the service. */
function isJournaled(owner: DiscoveryOwnerJournal, choice: WaitingAnswerChoice): boolean {
  const request = owner.read()?.waitingRecovery?.request;
  return request !== undefined && isSameRecord(answerOf(request), choice);
}

const isOpenQuestion = (
  { status, version, executionEpoch, interaction }: DiscoveryRunSummary,
  { answer, ...choice }: WaitingAnswerChoice,
): boolean =>
  status === 'WAITING_USER' &&
  version === answer.expectedRunVersion &&
  executionEpoch === choice.executionEpoch &&
  interaction?.status === 'PENDING' &&
  interaction.interactionRef === choice.interactionRef &&
  interaction.version === answer.interactionVersion &&
  interaction.executionEpoch === executionEpoch;

async function sendAnswer(
  agent: RecoveryAgent,
  owner: DiscoveryOwnerJournal,
  choice: WaitingAnswerChoice,
  language: Language,
): Promise<InteractionResolutionReceipt> {
  const { record, journals, caller, signal } = agent;
  const { runId, selection } = record;
  const watch = new JournalWatch(owner, journals, signal);
  const isRepeated = isJournaled(owner, choice);
  const last = owner.read()?.waitingRecovery;
  ensure(!last || last.adopted || isRepeated, 'VERSION_CONFLICT');
  const lookUp = async () => {
    const run = await watch.during(() => lookUpRun(agent));
    const fence = fenceOfRun(run);
    const known = last && (last.receipt ? currentFence(last.receipt) : fenceOfAnswer(last.request));
    ensure(
      (!known || !isBehind(fence, known)) && (isRepeated || isOpenQuestion(run, choice)),
      'VERSION_CONFLICT',
    );
    return { ...fence, status: run.status, interaction: run.interaction };
  };
  const before = await lookUp();
  await watch.during(async () => {
    const purpose = 'discovery-waiting-recovery';
    await consumeConsent(agent, purpose, await askConsent(agent, purpose, language));
  });
  ensure(isSameRecord(await lookUp(), before), 'VERSION_CONFLICT');

  const command = owner.prepareWaitingRecovery(runId, choice);
  const reply = await postWaitingRecovery(caller, selection.projectId, command, signal);
  owner.recordWaitingRecoveryReceipt(runId, reply);
  return reply;
}
