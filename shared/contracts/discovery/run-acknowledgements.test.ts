/*
 * Checks how the fields of acknowledgement records must fit together, beyond the shape of each
 * field alone. One table gives each schema a full record, and its accepts and refuses entries name
 * only the fields that differ from it. The records share a story told by the fixtures above the
 * table: a command moves a run from version 4 to 5, and the run stands in epoch 2. Changing a
 * shared fixture therefore shifts the starting point of several schemas at once, and a variant may
 * then be refused for another reason than its title says.
 */
import { describeRelations, hash, interaction, run, time, uuid } from '../record-relations.fixture.ts';
import { AssetChunkSettleReceipt, AssetFinishReceipt } from './assets/asset-plan-progress.ts';
import { CancelReply } from './discovery-cancellation.ts';
import { ExplorationResumeReceipt } from './discovery-resume.ts';
import { LeaseHeartbeatReply } from './discovery-runtime.ts';
import { DispatchPermission } from './exploring/discovery-action.ts';
import { CheckpointReceipt } from './exploring/discovery-checkpoint.ts';
import { DecisionReceipt } from './exploring/discovery-decision.ts';
import { ObservationReceipt } from './exploring/discovery-observation.ts';
import { InteractionOpenAck, InteractionResolution } from './interaction-exchange.ts';
import { SettleReceipt } from './recovery-operations.ts';

/** A run that a command has moved from version 4 to 5, still in epoch 2, and that stands there. */
const fresh = {
  originalRunVersion: 4,
  acceptedRunVersion: 5,
  executionEpoch: 2,
  currentRunVersion: 5,
  currentExecutionEpoch: 2,
  replayed: false,
};

/** The same, when the command has also begun a new epoch. */
const freshEpoch = { ...fresh, originalExecutionEpoch: 1 };

/**
 * Stands in the CancelReply record twice, as the cancellation answered and as the one the run
 * knows now, so the two agree until a variant sets one to null. Its originalRunVersion of 4
 * matches the requestedRunVersion of the record; asking with 3 is accepted when the reply is
 * replayed and refused when it is fresh. Its acceptedRunVersion of 5 is the floor for the run
 * itself, which is why a run at version 4 is refused as lying behind its own cancellation. Keep
 * these numbers in step with the record when changing either.
 */
const cancellation = {
  cancelRef: uuid,
  originalRunVersion: 4,
  acceptedRunVersion: 5,
  originalExecutionEpoch: 1,
  executionEpoch: 2,
  status: 'CANCEL_REQUESTED',
  preserveResults: true,
  eventSequence: 9,
};

/**
 * A decision of kind ACTION fills action and leaves question and completion null; the variants
 * upset that balance. Its requestRef, observationRef and executionEpoch repeat those of the
 * DecisionReceipt around it, so changing the receipt's observationRef to 'other' breaks just the
 * link between the two. Within the action, a TAP names an element and leaves direction and waitMs
 * null. The failure variant drops the whole decision, the action key and the accepted version, so
 * that the null safeErrorCode is what remains to be refused.
 */
const decision = {
  schemaVersion: '1',
  requestRef: 'request',
  observationRef: 'observation',
  executionEpoch: 2,
  kind: 'ACTION',
  screen: { title: 'Home', summary: 'Start page', stateHint: 'NORMAL' },
  rationale: 'Opens the list',
  action: { type: 'TAP', elementRef: 'element_1', direction: null, waitMs: null },
  question: null,
  completion: null,
};

/**
 * Serves two refusals that differ in what surrounds it. Added to the decision as it is, it stands
 * beside an action, so one decision asks and acts at once. In the other, kind becomes ASK_USER and
 * action becomes null, so the question suits its decision; the clash then comes from the actionKey
 * that the receipt still carries from its base record. Clearing that key in the variant would take
 * away the reason for the refusal.
 */
const question = { category: 'LOGIN', prompt: 'Sign in' };

// Many variants sit right at a limit. Active and remaining time add up to 800,000 + 1,000,000 =
// 1,800,000 ms, so 800,001 goes one millisecond over. A lease from 09:00:00 may end at 09:00:45
// but not a millisecond later, nor at its own start. For a run settled before, the originals rise
// to version 5 and epoch 2, so both steps are zero and COMPLETED passes; with the steps of the
// base record it is refused. A replayed answer may show a run at version 8 after accepting 5, but
// not one at 4.
describeRelations({
  CheckpointReceipt: {
    schema: CheckpointReceipt,
    record: {
      commandRef: uuid,
      command: 'ACTIVATE',
      status: 'EXPLORING',
      activeMs: 0,
      remainingActiveMs: 1_800_000,
      ...fresh,
      currentStatus: 'EXPLORING',
    },
    accepts: { 'an old answer': { replayed: true, currentRunVersion: 8, currentStatus: 'FINALIZING' } },
    refuses: {
      'a step of two versions': { originalRunVersion: 3 },
      'the status of another command': { status: 'FINALIZING', currentStatus: 'FINALIZING' },
      'a fresh answer about an older state': { currentRunVersion: 6 },
      'a fresh answer with another status': { currentStatus: 'WAITING_USER' },
      'an answer from the future': { replayed: true, currentRunVersion: 4 },
    },
  },
  SettleReceipt: {
    schema: SettleReceipt,
    record: {
      commandRef: uuid,
      ...freshEpoch,
      status: 'FAILED',
      eventSequence: 9,
      nativeCleanupConfirmed: true,
      currentStatus: 'FAILED',
    },
    accepts: {
      'a run settled before': {
        originalRunVersion: 5,
        originalExecutionEpoch: 2,
        status: 'COMPLETED',
        currentStatus: 'COMPLETED',
      },
      'going on to the assets': {
        originalExecutionEpoch: 2,
        status: 'FINALIZING',
        currentStatus: 'FINALIZING',
      },
    },
    refuses: {
      'a new epoch while finalizing': { status: 'FINALIZING', currentStatus: 'FINALIZING' },
      'completing by settling': { status: 'COMPLETED', currentStatus: 'COMPLETED' },
      'a step of two versions': { originalRunVersion: 3 },
    },
  },
  ExplorationResumeReceipt: {
    schema: ExplorationResumeReceipt,
    record: {
      runId: 'run',
      projectId: 'project',
      commandRef: uuid,
      ...freshEpoch,
      activeMs: 800_000,
      remainingActiveMs: 1_000_000,
      status: 'PREPARING',
      currentStatus: 'PREPARING',
    },
    accepts: {
      'an old answer about a run that moved on': {
        replayed: true,
        currentRunVersion: 6,
        currentExecutionEpoch: 3,
        currentStatus: 'CANCELLED',
      },
    },
    refuses: {
      'an old answer whose run changed without a new version': { replayed: true, currentExecutionEpoch: 3 },
      'no new epoch': { originalExecutionEpoch: 2 },
      'more time than a run has': { activeMs: 800_001 },
    },
  },
  AssetFinishReceipt: {
    schema: AssetFinishReceipt,
    record: {
      projectId: 'project',
      runId: 'run',
      planHash: hash,
      commandRef: uuid,
      ...freshEpoch,
      status: 'PARTIAL',
      completionReason: 'LIMIT_REACHED',
      errorCode: null,
      eventSequence: 9,
      cleanupEventSequence: 10,
      deviceReleaseConfirmed: true,
      currentStatus: 'PARTIAL',
    },
    refuses: {
      'a device released before the end': { cleanupEventSequence: 9 },
      'completion at a limit': { status: 'COMPLETED', currentStatus: 'COMPLETED' },
      'a failure without a code': { status: 'FAILED', currentStatus: 'FAILED' },
    },
  },
  AssetChunkSettleReceipt: {
    schema: AssetChunkSettleReceipt,
    record: {
      projectId: 'project',
      runId: 'run',
      planHash: hash,
      batchRef: 'batch',
      status: 'APPLIED',
      errorCode: null,
      payloadHash: hash,
      replayed: false,
      originalRunVersion: 5,
      originalExecutionEpoch: 2,
      currentRunVersion: 5,
      currentExecutionEpoch: 2,
      currentStatus: 'FINALIZING',
    },
    accepts: { 'a later state of the run': { currentRunVersion: 7 } },
    refuses: {
      'an earlier state of the run': { currentRunVersion: 4 },
      'applied content without its hash': { payloadHash: null },
      'a failure without a code': { status: 'FAILED', payloadHash: null },
    },
  },
  InteractionOpenAck: {
    schema: InteractionOpenAck,
    record: { serverTime: time, ...fresh, interaction, currentStatus: 'WAITING_USER' },
    accepts: {
      'an old answer to a question long closed': {
        replayed: true,
        currentRunVersion: 6,
        currentStatus: 'PREPARING',
        interaction: { ...interaction, status: 'ANSWERED' },
      },
    },
    refuses: {
      'a fresh question that is closed': { interaction: { ...interaction, status: 'EXPIRED' } },
      'a question of another epoch': { interaction: { ...interaction, executionEpoch: 1 } },
      'a run that does not wait': { currentStatus: 'EXPLORING' },
    },
  },
  InteractionResolution: {
    schema: InteractionResolution,
    record: {
      serverTime: time,
      ...fresh,
      interaction: { ...interaction, executionEpoch: 1, version: 2, status: 'ANSWERED' },
      currentStatus: 'PREPARING',
      status: 'PREPARING',
      action: 'CONTINUE',
      outcome: 'ANSWERED',
    },
    accepts: {
      'skipping the last branch': { action: 'SKIP', status: 'FINALIZING', currentStatus: 'FINALIZING' },
      'a question that ran out': {
        interaction: { ...interaction, executionEpoch: 1, version: 2, status: 'EXPIRED' },
        outcome: 'EXPIRED',
        action: null,
        status: 'FINALIZING',
        currentStatus: 'FINALIZING',
      },
    },
    refuses: {
      'an end without an epoch of its own': {
        interaction: { ...interaction, version: 2, status: 'ANSWERED' },
      },
      'a third version of the question': {
        interaction: { ...interaction, executionEpoch: 1, version: 3, status: 'ANSWERED' },
      },
      'stopping and going on': { action: 'STOP' },
      'an outcome that the question does not have': { outcome: 'EXPIRED', action: null },
    },
  },
  DispatchPermission: {
    schema: DispatchPermission,
    record: {
      actionKey: 'action',
      observationRef: 'observation',
      executionEpoch: 2,
      actionHash: hash,
      transitionRef: 'transition',
      originalRunVersion: 4,
      acceptedRunVersion: 5,
      phase: 'DISPATCHING',
      afterObservationRef: null,
      safeErrorCode: null,
      currentRunVersion: 5,
      replayed: false,
      dispatchGranted: true,
    },
    accepts: { 'no second grant': { replayed: true, dispatchGranted: false } },
    refuses: {
      'a grant given twice': { replayed: true },
      'a grant after the fact': { phase: 'OBSERVED', afterObservationRef: 'after' },
      'an unknown outcome without a code': { phase: 'UNKNOWN', dispatchGranted: false },
    },
  },
  ObservationReceipt: {
    schema: ObservationReceipt,
    record: {
      observationRef: 'observation',
      screenRef: 'screen',
      sequence: 1,
      acceptedRunVersion: 5,
      currentRunVersion: 5,
      replayed: false,
    },
    accepts: { 'an old answer': { replayed: true, currentRunVersion: 6 } },
    refuses: { 'a fresh answer about an older state': { currentRunVersion: 6 } },
  },
  CancelReply: {
    schema: CancelReply,
    record: {
      requestedRunVersion: 4,
      cancellation,
      currentCancellation: cancellation,
      replayed: false,
      run: { ...run, status: 'CANCEL_REQUESTED' },
    },
    accepts: {
      'a run that had ended': {
        cancellation: null,
        currentCancellation: null,
        run: { ...run, status: 'FAILED' },
      },
      'the answer to an earlier request': { requestedRunVersion: 3, replayed: true },
    },
    refuses: {
      'a run that goes on': { cancellation: null, run: { ...run, status: 'EXPLORING' } },
      'a cancellation of another version': { requestedRunVersion: 3 },
      'a cancellation that the run does not know': { currentCancellation: null },
      'a cancellation ahead of the run': { run: { ...run, status: 'CANCEL_REQUESTED', version: 4 } },
    },
  },
  DecisionReceipt: {
    schema: DecisionReceipt,
    record: {
      requestRef: 'request',
      observationRef: 'observation',
      executionEpoch: 2,
      status: 'SUCCEEDED',
      acceptedRunVersion: 5,
      currentRunVersion: 5,
      decision,
      actionKey: 'action',
      safeErrorCode: null,
      replayed: false,
    },
    refuses: {
      'an action beside a question': { decision: { ...decision, question } },
      'a question with an action key': {
        decision: { ...decision, kind: 'ASK_USER', action: null, question },
      },
      'a decision about another screen': { observationRef: 'other' },
      'an accepted version ahead of the run': { acceptedRunVersion: 6 },
      'a failure without a code': {
        status: 'FAILED',
        decision: null,
        actionKey: null,
        acceptedRunVersion: null,
      },
    },
  },
  LeaseHeartbeatReply: {
    schema: LeaseHeartbeatReply,
    record: {
      runId: 'run',
      agentSequence: 1,
      serverTime: '2026-03-01T09:00Z',
      leaseExpiresAt: '2026-03-01T09:00:45Z',
      replayed: false,
    },
    refuses: {
      'a lease that is over': { leaseExpiresAt: '2026-03-01T09:00Z' },
      'a lease too long': { leaseExpiresAt: '2026-03-01T09:00:45.001Z' },
    },
  },
});
