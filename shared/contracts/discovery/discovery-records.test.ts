/*
 * Checks that the discovery contracts accept a consistent record and refuse records whose fields
 * contradict each other. The constants have to stand first, because the table of cases reads them
 * while the module loads; the builders `mapping`, `event`, `sequences` and `page` can stand below
 * it, since function declarations are hoisted. `RecoveryOperation` and `AssetPlan` are tested
 * apart from the table: the first changes fields inside a nested payload, and the second compares
 * the messages of the faults instead of only whether parsing fails.
 */
import { describe, expect, it } from 'vitest';
import {
  type Changes,
  describeRelations,
  hash,
  interaction,
  run,
  time,
  uuid,
} from '../record-relations.fixture.ts';
import { AiTracePage } from './ai-trace.ts';
import { AssetApplyReply } from './assets/asset-apply.ts';
import { AssetBatchReceipt } from './assets/asset-batch.ts';
import { AssetPlan } from './assets/asset-plan.ts';
import { AssetPlanStatus } from './assets/asset-plan-progress.ts';
import { DiscoveryEventsPage } from './discovery-events.ts';
import { Interaction } from './discovery-interaction.ts';
import { DiscoveryAnswer } from './discovery-requests.ts';
import { DiscoveryReservation } from './discovery-reservation.ts';
import { ResumeReservationReply, WaitingResumeCommand } from './discovery-resume.ts';
import { DiscoveryRunSummary } from './discovery-run.ts';
import { DiscoveryState, idleDiscoveryState as idle, WaitingRecoveryView } from './discovery-state.ts';
import { RecoveryCheckReply, RecoveryOperation } from './recovery-operations.ts';

/**
 * With `created` false the rule for new runs does not apply, so the fixture's run may have any
 * version and epoch here. The resume cases do need its epoch to be 2, because they pair it with a
 * question of epoch 1, which has to be exactly one lower.
 */
const reservation = {
  run,
  agentId: 'agent',
  deviceKeySnapshot: 'emulator-5554',
  configurationHash: hash,
  contractVersion: '1',
  promptVersion: '7',
  created: false,
};

/**
 * Takes all other fields from the idle state, so a case that changes the phase has to add whatever
 * that phase needs, such as a question for `WAITING_USER`.
 */
const running = { ...idle, phase: 'RUNNING', projectId: 'project', runId: 'run' };

/**
 * A finished state needs both an outcome and a confirmed clean-up; its two refused cases each take
 * one of them away.
 */
const finished = { ...running, phase: 'FINISHED', outcome: 'PARTIAL', cleanupConfirmed: true };

/**
 * The numbers fit the accepted step in the `WaitingRecoveryView` record: version 4 becomes 5 and
 * epoch 1 becomes 2. Version 6 is refused as a step of two. The action is `STOP`, so `FINALIZING`
 * fits as the next status and `PREPARING` does not.
 */
const choice = {
  expectedRunVersion: 4,
  executionEpoch: 1,
  interactionRef: uuid,
  interactionVersion: 1,
  action: 'STOP',
  answer: null,
};

/**
 * Its `batchRef` has to equal the one in the receipt around it, which is why the receipt with
 * `batchRef` 'other' is refused.
 */
const batch = {
  batchRef: 'batch',
  payloadHash: hash,
  status: 'PREPARED',
  expectedGraphVersion: '0',
  counts: { designs: 1, connections: 0, testCases: 1, steps: 2 },
};

/**
 * Serves both as the answer in `WaitingResumeCommand`, where the key must equal `commandRef` (both
 * are `uuid`), and as the base of `DiscoveryAnswer`, where only the action `CONTINUE` may carry
 * local inputs. Changing either field here breaks the valid records below.
 */
const answer = {
  expectedRunVersion: 4,
  interactionVersion: 1,
  action: 'CONTINUE',
  answer: 'Done',
  idempotencyKey: uuid,
};

// An entry gives a schema, a full record that fits it, and named cases that state just the fields
// to change. A changed field replaces the old value whole, so nested records are spread again, as
// in the answer under another key. The entry's key is a label, which lets `DiscoveryState` appear
// three times with different base records. In `AssetPlanStatus`, for example, the record has one
// `APPLIED` chunk and an `applied` count of 1; turning the chunk to `FAILED` alone leaves `failed`
// at 0, so the counts no longer add up.
describeRelations({
  RecoveryCheckReply: {
    schema: RecoveryCheckReply,
    record: {
      projectId: 'project',
      agentId: 'agent',
      deviceId: 'device',
      deviceKeySnapshot: 'emulator-5554',
      packageSnapshot: 'com.example.shop',
      runId: 'run',
      expectedRunVersion: 5,
      executionEpoch: 2,
      status: 'FINALIZING',
      serverTime: time,
    },
    accepts: { 'a run that waits': { purpose: 'WAITING_RECOVERY', status: 'WAITING_USER' } },
    refuses: {
      'a run that does not wait': { purpose: 'WAITING_RECOVERY', status: 'EXPLORING' },
      'exploring without a purpose': { status: 'EXPLORING' },
    },
  },
  ResumeReservationReply: {
    schema: ResumeReservationReply,
    record: {
      commandRef: uuid,
      reservation: {
        ...reservation,
        run: { ...run, interaction: { ...interaction, executionEpoch: 1, version: 2, status: 'ANSWERED' } },
      },
      remainingActiveMs: 1,
      purpose: 'WAITING_RECOVERY',
      interactionRef: uuid,
    },
    accepts: { 'no question at all': { reservation, purpose: undefined, interactionRef: undefined } },
    refuses: {
      'a question without the purpose': { purpose: undefined },
      'a question that is still open': { reservation: { ...reservation, run: { ...run, interaction } } },
    },
  },
  WaitingResumeCommand: {
    schema: WaitingResumeCommand,
    record: {
      commandRef: uuid,
      executionEpoch: 2,
      nativeCleanupConfirmed: true,
      interactionRef: uuid,
      answer,
    },
    refuses: { 'an answer under another key': { answer: { ...answer, idempotencyKey: 'other' } } },
  },
  DiscoveryReservation: {
    schema: DiscoveryReservation,
    record: { ...reservation, created: true, run: { ...run, version: 2, executionEpoch: 1 } },
    refuses: { 'a new run with a past': { run: { ...run, version: 3, executionEpoch: 1 } } },
  },
  DiscoveryRunSummary: {
    schema: DiscoveryRunSummary,
    record: run,
    refuses: { 'a question shown to others': { isOwner: false, interaction } },
  },
  Interaction: {
    schema: Interaction,
    record: interaction,
    refuses: {
      'two wordings': { promptKey: 'appDiscovery.wait.privacy' },
      'no wording': { prompt: null },
    },
  },
  DiscoveryAnswer: {
    schema: DiscoveryAnswer,
    record: { ...answer, localInputs: [{ id: 'field-0', value: 'me' }] },
    refuses: {
      'inputs for a skipped question': { action: 'SKIP' },
      'a line break in an input': { localInputs: [{ id: 'field-0', value: 'a\nb' }] },
    },
  },
  'DiscoveryState while idle': {
    schema: DiscoveryState,
    record: idle,
    refuses: {
      'a project': { projectId: 'project' },
      'a recovery target': { recoveryTarget: { projectId: 'project', runId: 'run' } },
    },
  },
  'DiscoveryState while running': {
    schema: DiscoveryState,
    record: running,
    accepts: {
      'a start that has no run yet': { phase: 'STARTING', runId: null },
      'a question that it waits for': { phase: 'WAITING_USER', question: interaction },
      'another run that needs recovery': {
        phase: 'RECOVERY_REQUIRED',
        projectId: null,
        runId: null,
        recoveryTarget: { projectId: 'project', runId: 'run' },
      },
    },
    refuses: {
      'no run': { runId: null },
      'a confirmed clean-up': { cleanupConfirmed: true },
      'waiting without a question': { phase: 'WAITING_USER' },
      'a question without waiting': { question: interaction },
      'two runs that need recovery': {
        phase: 'RECOVERY_REQUIRED',
        recoveryTarget: { projectId: 'project', runId: 'run' },
      },
    },
  },
  'DiscoveryState when finished': {
    schema: DiscoveryState,
    record: finished,
    refuses: { 'no outcome': { outcome: null }, 'a device in doubt': { cleanupConfirmed: false } },
  },
  WaitingRecoveryView: {
    schema: WaitingRecoveryView,
    record: { choice, accepted: { version: 5, executionEpoch: 2, status: 'FINALIZING' }, adopted: true },
    refuses: {
      'adopting what was not accepted': { accepted: null },
      'going on after a stop': { accepted: { version: 5, executionEpoch: 2, status: 'PREPARING' } },
      'a step of two versions': { accepted: { version: 6, executionEpoch: 2, status: 'FINALIZING' } },
    },
  },
  AssetBatchReceipt: {
    schema: AssetBatchReceipt,
    record: {
      projectId: 'project',
      runId: 'run',
      requestRef: 'request',
      batchRef: 'batch',
      status: 'SUCCEEDED',
      replayed: false,
      selectedModel: 'model',
      actualModel: 'model',
      attemptCount: 1,
      usage: null,
      deadlineAt: time,
      safeErrorCode: null,
      batch,
    },
    accepts: {
      'a failure before any attempt': {
        status: 'FAILED',
        attemptCount: 0,
        actualModel: null,
        batch: null,
        safeErrorCode: 'AI_UNAVAILABLE',
      },
    },
    refuses: {
      'another batch': { batchRef: 'other' },
      'a result while processing': { status: 'PROCESSING' },
    },
  },
  AssetApplyReply: {
    schema: AssetApplyReply,
    record: {
      projectId: 'project',
      runId: 'run',
      batchRef: 'batch',
      payloadHash: hash,
      status: 'APPLIED',
      replayed: false,
      mapping: mapping({}),
    },
    refuses: {
      'a design from nowhere': { mapping: mapping({ createdDesigns: ['other'] }) },
      'a step too many': { mapping: mapping({ steps: { 'case:1:31': 's1' } }) },
      'a step number with a zero in front': { mapping: mapping({ steps: { 'case:1:05': 's1' } }) },
      'a step of no test case': { mapping: mapping({ steps: { 'case:1': 's1' } }) },
    },
  },
  AssetPlanStatus: {
    schema: AssetPlanStatus,
    record: {
      projectId: 'project',
      runId: 'run',
      planId: 'plan',
      planHash: hash,
      expectedRunVersion: 5,
      executionEpoch: 2,
      chunks: [{ batchRef: 'batch', status: 'APPLIED' }],
      counts: { pending: 0, applied: 1, failed: 0, skipped: 0, unknown: 0 },
      allChunksSettled: true,
      excludedTransitions: 0,
      unavailableScreens: 0,
    },
    refuses: {
      'counts that do not add up': { chunks: [{ batchRef: 'batch', status: 'FAILED' }] },
      'a settled plan that is not': { allChunksSettled: false },
    },
  },
  DiscoveryEventsPage: {
    schema: DiscoveryEventsPage,
    record: page([event(11), event(14)], 14),
    accepts: { 'nothing new': page([], 10) },
    refuses: {
      'the same event twice': page([event(11), event(11)], 11),
      'more to come, but no events': { ...page([], 10), hasMore: true },
      'an end between the events': page([event(11), event(14)], 11),
    },
  },
  AiTracePage: {
    schema: AiTracePage,
    record: { projectId: 'p', runId: 'r', ...sequences(10), events: [] },
    refuses: { 'more to come, but no events': { hasMore: true } },
  },
});

describe('RecoveryOperation', () => {
  // Leaves out `errorCode`, so that the first check covers a missing key and the others add it.
  const payload = {
    commandRef: uuid,
    expectedRunVersion: 5,
    executionEpoch: 2,
    sessionCleanupConfirmed: true,
  };
  // Merges the changes into the payload, not into the operation around it.
  const settle = (fields: Changes) => ({ operation: 'SETTLE', payload: { ...payload, ...fields } });

  // An empty code means null here. A missing key and null both pass, while a real code such as
  // `INTERNAL_ERROR` is refused although the rest of the payload stays the same.
  it('settles a stopped run with no code or an empty one', () => {
    expect(RecoveryOperation.safeParse(settle({})).success).toBe(true);
    expect(RecoveryOperation.safeParse(settle({ errorCode: null })).success).toBe(true);
    expect(RecoveryOperation.safeParse(settle({ errorCode: 'INTERNAL_ERROR' })).success).toBe(false);
  });
});

/**
 * Builds a mapping that holds together: the created design 'd1' is one of the values in `designs`,
 * and the step key is the test case key 'case:1' followed by step 30, the highest that
 * `stepsPerCase` allows. That is why the cases above refuse 'other' as a created design and 31 as
 * a step. A change replaces a whole map, not single entries in it.
 */
function mapping(changes: Changes): Changes {
  // The graph version is text because it equals 2^63 - 1, which a JavaScript number cannot hold
  // exactly.
  return {
    designs: { screen: 'd1' },
    connections: {},
    testCases: { 'case:1': 't1' },
    steps: { 'case:1:30': 's1' },
    createdDesigns: ['d1'],
    createdConnections: [],
    createdTestCases: [],
    graphVersion: '9223372036854775807',
    ...changes,
  };
}

/**
 * The id is derived from the sequence, so `event(11)` used twice repeats both the id and the
 * number.
 */
function event(sequence: number) {
  return { eventId: `event-${sequence}`, sequence, eventType: 'RUN_STATE_CHANGED', createdAt: time };
}

/**
 * Describes a read that starts after event 10 while the run's last event is 14. `next` is where
 * the following read starts: 14 once events 11 and 14 have been delivered, or still 10 when
 * nothing came. Numbers may be skipped between events, but `next` may not stop at 11 when 14 is on
 * the page too.
 */
function sequences(next: number): Changes {
  return { afterSequence: 10, nextSequence: next, lastEventSequence: 14, hasMore: false };
}

/**
 * Cases that need another `hasMore` spread the result and override it, since this always takes the
 * value from `sequences`.
 */
function page(events: Changes[], next: number): Changes {
  return { runId: 'run', projectId: 'project', serverTime: time, ...sequences(next), events };
}

describe('AssetPlan', () => {
  // By default the chunk fits the plan below: its evidence epoch 2 equals the plan's execution
  // epoch, and its screen 'home' is not listed as unavailable.
  const chunk = (transitionRefs: string[], fields: Changes = {}) => ({
    batchRef: `planned_${hash}`,
    requestRef: `planned_assets_${hash}`,
    evidenceEpoch: 2,
    screenRefs: ['home'],
    transitionRefs,
    imageBytes: 1,
    ...fields,
  });
  // Returns the messages of all issues, or undefined when the plan is valid, because `error` is
  // then missing and the optional chain stops. In the default plan 't1' is assigned and 't2' is
  // skipped; 't2' may be listed as invalid evidence because it is skipped.
  const faultsOf = (fields: Changes) =>
    AssetPlan.safeParse({
      schemaVersion: '1',
      projectId: 'project',
      runId: 'run',
      expectedRunVersion: 5,
      executionEpoch: 2,
      expectedGraphVersion: '0',
      mode: 'MODEL',
      locale: 'ko',
      chunks: [chunk(['t1'])],
      skipped: [{ transitionRef: 't2', reason: 'UNCONFIRMED' }],
      unavailableScreens: [],
      invalidEvidenceRefs: ['t2'],
      ...fields,
    }).error?.issues.map(({ message }) => message);

  it('names every fault at once', () => {
    // The unchanged plan has to pass first, so that the faults below can come only from the
    // changes.
    expect(faultsOf({})).toBeUndefined();
    // Each change causes one fault: 't2' is now both assigned and skipped, evidence epoch 3 is
    // past the run's epoch 2, 't1' is invalid but assigned, and 'home' is unavailable but used.
    // `toEqual` also fixes the order of the messages, so reordering the checks in the schema fails
    // this test.
    expect(
      faultsOf({
        chunks: [chunk(['t1', 't2'], { evidenceEpoch: 3 })],
        unavailableScreens: ['home'],
        invalidEvidenceRefs: ['t1'],
      }),
    ).toEqual([
      'Duplicate plan assignment',
      'Plan exceeds Run evidence limits',
      'Invalid evidence must be skipped',
      'Unavailable screen assigned',
    ]);
  });
});
