/*
 * Opens a question to the user, then closes it by an answer, by expiry or by an answer that
 * arrives after a restart. Opening moves the run from EXPLORING to WAITING_USER; closing moves it
 * to PREPARING if the user wants to go on and to FINALIZING otherwise. Both ways of answering meet
 * in answerQuestion, and every ending passes through resolve, so the state change and the reply
 * are built in one place. The run's version, the question's reference and the question's version
 * must all match before an answer counts.
 */
import { DiscoveryContractError } from '../../../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type InteractionAction,
  InteractionAnswer,
} from '../../../../../shared/contracts/discovery/discovery-interaction.ts';
import { DISCOVERY_LIMITS } from '../../../../../shared/contracts/discovery/discovery-limits.ts';
import {
  InteractionResolutionReceipt,
  WaitingResumeCommand,
} from '../../../../../shared/contracts/discovery/discovery-resume.ts';
import { validateInteractionAnswer } from '../../../../../shared/contracts/discovery/interaction-answer-check.ts';
import {
  InteractionExpireRequest,
  InteractionOpenAck,
  InteractionOpenRequest,
  InteractionResolution,
} from '../../../../../shared/contracts/discovery/interaction-exchange.ts';
import { having } from '../../../core/input.ts';
import { post, type Route } from '../../../core/routes.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import { mustExplore } from './observations.ts';
import { mustHold, reservedHold } from './phone-hold.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { agentStep, onlyOnce, ownRun, projectPath, writing } from './run-routes.ts';
import { beginEpoch, currentFields, mustBe, mustStandAt, type RunStore } from './run-state.ts';

/**
 * Blocks that the agent notices itself have no text from the model, so the client gets a key to
 * translate. questionOf indexes this by the request's code, so a new code needs an entry here.
 */
const promptKeys = {
  PRIVACY_BLOCKED: 'appDiscovery.wait.privacy',
  APP_BLOCKED: 'appDiscovery.wait.appBlocked',
  DEVICE_DISCONNECTED: 'appDiscovery.wait.deviceDisconnected',
  ACTION_UNKNOWN: 'appDiscovery.wait.actionUnknown',
} as const;

/** Questions to the user: each one begins an epoch, and so does its end. */
export const interactionRoutes: Route[] = [
  agentStep('interactions', having(InteractionOpenRequest, 'locale'), InteractionOpenAck, (call) => {
    const { run, body, clock } = call;
    const { interactionRef } = body;
    // The check for EXPLORING belongs inside the callback: the first call leaves the run in
    // WAITING_USER and in another epoch, so a repeat that was checked out here would be refused.
    return onlyOnce(call, run, `question ${interactionRef}`, body, () => {
      mustExplore(call);
      // The question carries the number of the epoch that it begins, while run still has the old
      // one: asked in epoch 3, it is stored with 4.
      const asked = beginEpoch(call, run, 'QUESTION_ASKED', {
        status: 'WAITING_USER',
        interaction: {
          interactionRef,
          executionEpoch: run.executionEpoch + 1,
          version: 1,
          status: 'PENDING',
          ...questionOf(call, run, body),
          deadlineAt: clock.iso(DISCOVERY_LIMITS.userWaitMs),
        },
      });
      return acknowledge(call, run, asked);
    });
  }),

  agentStep(
    'interactions/:interactionRef/expire',
    InteractionExpireRequest,
    InteractionResolution,
    (call) => {
      const { run, body, params } = call;
      return onlyOnce(call, run, `expiry ${params.interactionRef}`, body, () => {
        mustStandAt(run, body);
        mustHold(call, run, body.leaseToken);
        mustAwait(run, params.interactionRef, body.interactionVersion);
        // Null stands for no choice, which resolve turns into EXPIRED, FINALIZING and
        // LIMIT_REACHED.
        return resolve(call, run, null);
      });
    },
  ),

  post(
    `${projectPath}/runs/:runId/interactions/:interactionRef/answer`,
    { ...writing, body: InteractionAnswer },
    (call) => {
      const { project, user, params, body } = call;
      const run = ownRun(call, project, user, params.runId);
      return InteractionResolution.parse(answerQuestion(call, run, params.interactionRef, body));
    },
  ),

  /** An answer that comes after a restart, when the session that asked is known to have ended. */
  agentStep('waiting-recovery', WaitingResumeCommand, InteractionResolutionReceipt, (call) => {
    const { run, body, db } = call;
    const { commandRef, interactionRef, answer } = body;
    const resolution = answerQuestion(call, run, interactionRef, answer);
    // A replayed answer must leave the hold alone, as a session may have taken the phone since the
    // first time.
    if (!resolution.replayed) {
      // The answer has already changed the stored run, so it is read again before the next change
      // builds on it.
      const answered = db.discoveryRuns.find(run.id) ?? run;
      const goesOn = resolution.status === 'PREPARING';
      // Going on reserves the phone without a token, for a new session to claim within the lease.
      // Otherwise the hold is dropped and the run is settled at once.
      const hold = goesOn ? reservedHold(call) : null;
      db.discoveryRuns.change(answered, { hold, isSettled: !goesOn, recoveryRef: commandRef });
    }
    return { projectId: run.projectId, runId: run.id, commandRef, resolution };
  }),
];

/**
 * For a question of the model, category and prompt come from the stored decision and not from the
 * request. A requestRef without such a decision, or with one that asks nothing, is a
 * VERSION_CONFLICT.
 */
function questionOf({ db }: RunStore, run: DiscoveryRun, body: InteractionOpenRequest) {
  if (body.source === 'LOCAL_BLOCK') {
    return { category: 'BLOCKED_STATE', prompt: null, promptKey: promptKeys[body.code] } as const;
  }
  const step = db.decidedSteps.where({ runId: run.id, requestRef: body.requestRef }).first();
  const { category, prompt } = step?.decision.question ?? refuseDiscovery('VERSION_CONFLICT');
  return { category, prompt, promptKey: null };
}

function answerQuestion(
  site: RunStore,
  run: DiscoveryRun,
  interactionRef: string,
  answer: InteractionAnswer,
): InteractionResolution {
  // The idempotency key names the answer alone, so the question's reference is added to the
  // content that goes with it.
  const content = { ...answer, interactionRef };
  return onlyOnce(site, run, `answer ${answer.idempotencyKey}`, content, () => {
    mustBePrivate(answer);
    if (answer.expectedRunVersion !== run.version) refuseDiscovery('VERSION_CONFLICT');
    const { deadlineAt } = mustAwait(run, interactionRef, answer.interactionVersion);
    // A deadline that equals the present moment has passed. A late answer isn't refused: its
    // action is dropped and the question ends as expired, so even CONTINUE then leads to
    // FINALIZING.
    const isLate = Date.parse(deadlineAt) <= site.clock.now();
    return resolve(site, run, isLate ? null : answer.action);
  });
}

/** An answer with secrets in it is refused, and the question stays open. */
function mustBePrivate(answer: InteractionAnswer): void {
  try {
    validateInteractionAnswer(answer);
  } catch (error) {
    // Only the privacy code is passed on; whatever else the check throws becomes INPUT_INVALID.
    const isPrivate = error instanceof DiscoveryContractError && error.code === 'PRIVACY_BLOCKED';
    refuseDiscovery(isPrivate ? 'PRIVACY_BLOCKED' : 'INPUT_INVALID');
  }
}

/**
 * Returns the open question so that callers can read its deadline. A question starts at version 1
 * and resolve sets 2, so a request made for the open question no longer matches once it is closed.
 */
function mustAwait(run: DiscoveryRun, interactionRef: string, version: number) {
  mustBe(run, 'WAITING_USER');
  const { interaction } = run;
  const isOpen = interaction?.interactionRef === interactionRef && interaction.version === version;
  return isOpen ? interaction : refuseDiscovery('VERSION_CONFLICT');
}

/** Ends the open question: with the user's choice or, without one, because its time is over. */
function resolve(site: RunStore, run: DiscoveryRun, action: InteractionAction | null): InteractionResolution {
  // CONTINUE and SKIP give ANSWERED and PREPARING. Any other action gives ANSWERED, FINALIZING and
  // USER_STOPPED; null gives EXPIRED, FINALIZING and LIMIT_REACHED.
  const outcome = action ? 'ANSWERED' : 'EXPIRED';
  const goesOn = action === 'CONTINUE' || action === 'SKIP';
  const interaction = run.interaction && { ...run.interaction, version: 2, status: outcome };
  const resolved = beginEpoch(site, run, `QUESTION_${outcome}`, {
    status: goesOn ? 'PREPARING' : 'FINALIZING',
    interaction: interaction as DiscoveryRun['interaction'],
    ...(!goesOn && { finishReason: action ? 'USER_STOPPED' : 'LIMIT_REACHED' }),
  });
  return {
    ...acknowledge(site, run, resolved),
    status: goesOn ? 'PREPARING' : 'FINALIZING',
    action,
    outcome,
  };
}

/**
 * Needs the run from both sides of the change: before supplies the version that the request was
 * based on, after supplies everything else.
 */
function acknowledge({ clock }: RunStore, before: DiscoveryRun, after: DiscoveryRun) {
  return {
    serverTime: clock.iso(),
    interaction: after.interaction ?? refuseDiscovery('VERSION_CONFLICT'),
    originalRunVersion: before.version,
    acceptedRunVersion: after.version,
    executionEpoch: after.executionEpoch,
    ...currentFields(after),
  };
}
