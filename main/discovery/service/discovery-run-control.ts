import { CancelReply, CancelRequest } from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import { isFinalStatus } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  DiscoveryEventsPage,
  DiscoveryEventsQuery,
} from '../../../shared/contracts/discovery/discovery-events.ts';
import {
  type InteractionAnswer,
  InteractionRef,
} from '../../../shared/contracts/discovery/discovery-interaction.ts';
import { DiscoveryRunRef, isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import { validateInteractionAnswer } from '../../../shared/contracts/discovery/interaction-answer-check.ts';
import { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import {
  CleanupReportReceipt,
  RecoveryCheckReply,
  RecoveryOperation,
  SettleReceipt,
} from '../../../shared/contracts/discovery/recovery-operations.ts';
import { Version } from '../../../shared/contracts/primitives.ts';
import type { BoundUserApi, BoundUserContext } from '../../core/session/bound-user-api.ts';
import { createJsonExchange } from '../../core/session/json-exchange.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';

const recoveryReplies = {
  CHECK: RecoveryCheckReply,
  SETTLE: SettleReceipt,
  CLEANUP: CleanupReportReceipt,
};
type RecoveryReply = {
  CHECK: RecoveryCheckReply;
  SETTLE: SettleReceipt;
  CLEANUP: CleanupReportReceipt;
};

/** What the signed-in user may ask and do about one run of his. */
export function createDiscoveryRunControl(run: DiscoveryRunRef, context: BoundUserContext) {
  const scope = Object.freeze(parseOrFail(DiscoveryRunRef, run));
  const call = createJsonExchange(context, { sendsAgain: true });
  const base = `/api/projects/${scope.projectId}/app-discovery/runs/${scope.runId}`;

  const assertBound = (other: DiscoveryRunRef) => ensure(isSameRun(scope, other), 'FORBIDDEN');

  return {
    scope,

    /** Steps of a recovery that need no agent. */
    async stopRecovery<Operation extends RecoveryOperation['operation']>(
      operation: Extract<RecoveryOperation, { operation: Operation }>,
      signal?: AbortSignal,
    ): Promise<RecoveryReply[Operation]> {
      const body = parseOrFail(RecoveryOperation, operation);
      const { status, data } = await call(`${base}/stop-recovery`, 'POST', body, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const reply = parseOrFail(recoveryReplies[body.operation], data, 'PROTOCOL_UNSUPPORTED');
      ensure(!('runId' in reply) || reply.runId === scope.runId, 'PROTOCOL_UNSUPPORTED');
      return reply as RecoveryReply[Operation];
    },

    async readEvents(
      target: DiscoveryRunRef,
      query: Partial<DiscoveryEventsQuery>,
      signal?: AbortSignal,
    ): Promise<DiscoveryEventsPage> {
      assertBound(target);
      const { afterSequence, limit } = parseOrFail(DiscoveryEventsQuery, query);
      const path = `${base}/events?afterSequence=${afterSequence}&limit=${limit}`;
      const { status, data } = await call(path, 'GET', undefined, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const page = parseOrFail(DiscoveryEventsPage, data, 'PROTOCOL_UNSUPPORTED');
      ensure(isSameRun(scope, page) && page.afterSequence === afterSequence, 'PROTOCOL_UNSUPPORTED');
      return page;
    },

    async readRun(target: DiscoveryRunRef, signal?: AbortSignal): Promise<DiscoveryRunSummary> {
      assertBound(target);
      const { status, data } = await call(base, 'GET', undefined, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const summary = parseOrFail(DiscoveryRunSummary, data, 'PROTOCOL_UNSUPPORTED');
      ensure(summary.isOwner && isSameRun(scope, summary), 'PROTOCOL_UNSUPPORTED');
      return summary;
    },

    async submitAnswer(
      interactionRef: string,
      given: InteractionAnswer,
      signal?: AbortSignal,
    ): Promise<InteractionResolution> {
      const ref = parseOrFail(InteractionRef, interactionRef);
      const answer = checkAnswer(given);
      const { status, data } = await call(`${base}/interactions/${ref}/answer`, 'POST', answer, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const resolution = parseOrFail(InteractionResolution, data, 'PROTOCOL_UNSUPPORTED');
      const { interaction, outcome, action, originalRunVersion } = resolution;
      ensure(
        interaction.interactionRef === ref &&
          interaction.version === answer.interactionVersion + 1 &&
          originalRunVersion === answer.expectedRunVersion &&
          (outcome === 'EXPIRED' || action === answer.action),
        'PROTOCOL_UNSUPPORTED',
      );
      return resolution;
    },

    /** Cancels the run. */
    async submit(target: DiscoveryRunRef, given: CancelRequest, signal?: AbortSignal): Promise<CancelReply> {
      assertBound(target);
      const request = parseOrFail(CancelRequest, given);
      const { status, data } = await call(`${base}/cancel`, 'POST', request, signal);
      const reply = parseOrFail(CancelReply, data, 'PROTOCOL_UNSUPPORTED');
      const { run: summary, cancellation } = reply;
      ensure(
        isSameRun(scope, summary) &&
          reply.requestedRunVersion === request.expectedRunVersion &&
          (!cancellation || cancellation.preserveResults === request.preserveResults) &&
          status === (isFinalStatus(summary.status) ? 200 : 202),
        'PROTOCOL_UNSUPPORTED',
      );
      return reply;
    },
  };
}

export type DiscoveryRunControl = BoundUserApi<ReturnType<typeof createDiscoveryRunControl>>;

/** An answer that looks like a secret fails with a code of its own; every other fault is invalid input. */
function checkAnswer(given: InteractionAnswer): InteractionAnswer {
  try {
    const answer = validateInteractionAnswer(given);
    const { expectedRunVersion, interactionVersion } = answer;
    ensure(
      [expectedRunVersion, interactionVersion].every((v) => Version.safeParse(v).success),
      'INPUT_INVALID',
    );
    return answer;
  } catch (error) {
    if (error instanceof DiscoveryContractError && error.code === 'PRIVACY_BLOCKED') throw error;
    throw new DiscoveryContractError('INPUT_INVALID', [], { cause: error });
  }
}
