import { isDeviceReleased } from '../../core/data/mobile-runs/is-device-released.ts';
import type { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import {
  type MobileRun,
  type MobileRunStatus,
  type MobileRunVerdict,
  TERMINAL_RUN_STATUSES,
} from '../../core/data/mobile-runs/mobile-run-records.ts';
import { isFinalFailure } from '../../core/transport/is-final-failure.ts';

/** A record with the scenario version that the user chose for it. */
export type BatchItem = { recordId: string; testCaseId: string; title: string; versionId: string };

export type BatchItemProgress = {
  recordId: string;
  /** Missing until the run has been read. */
  runId?: string;
  /** CLEANUP: the run is over, but its session may still hold the device. */
  status: MobileRunStatus | 'CLEANUP';
  verdict?: MobileRunVerdict | null;
};

export type BatchContext = {
  projectId: string;
  runnerId: string;
  /** The device's id at the service. */
  deviceId: string;
  /** In their order, each with a key that keeps its run from being queued twice. */
  items: readonly (BatchItem & { idempotencyKey: string })[];
  /** Whether the batch was stopped. */
  stopped: () => boolean;
  progress: (progress: BatchItemProgress) => void;
  /** Tells whether the service gives no answer for longer than a moment. */
  onSilence: (isSilent: boolean) => void;
};

export type BatchOperations = Pick<typeof mobileAutomationApi, 'queue' | 'run' | 'cancel'> & {
  /** Called for each item. */
  startWorker: () => Promise<void>;
  /** The pause between two readings of a run. */
  wait: () => Promise<void>;
};

const maxUnconfirmedReads = 60;

/** What ended a batch, and at which test case. */
export class BatchItemFailure extends Error {
  override readonly name = 'BatchItemFailure';
  /** The test case's title. */
  readonly title: string;

  constructor(title: string, cause: unknown) {
    super('BATCH_ITEM_FAILED', { cause });
    this.title = title;
  }
}

/**
 * Runs the items one at a time. A failed test does not end the batch. A run without a verdict does, as the next one
 * would probably meet the same obstacle.
 */
export async function runRunnerBatch(context: BatchContext, operations: BatchOperations): Promise<void> {
  for (const item of context.items) {
    if (context.stopped()) return;
    const { status, overallVerdict } = await runItem(item, context, operations).catch((cause) => {
      throw new BatchItemFailure(item.title, cause);
    });
    const isJudged = overallVerdict === 'PASSED' || overallVerdict === 'FAILED';
    if (status !== 'COMPLETED' || !isJudged) return;
  }
}

async function runItem(
  { recordId, versionId, idempotencyKey }: BatchContext['items'][number],
  context: BatchContext,
  operations: BatchOperations,
): Promise<MobileRun> {
  context.progress({ recordId, status: 'QUEUED' });
  const request = {
    projectId: context.projectId,
    testRunnerId: context.runnerId,
    testCaseRecordId: recordId,
    scenarioVersionId: versionId,
    targetDeviceId: context.deviceId,
    idempotencyKey,
  };
  // The run may exist although its answer was lost. The same key gives the same run again.
  const { id: runId } = await untilAnswered(() => operations.queue(request), context, operations);
  try {
    if (!context.stopped()) await operations.startWorker();
    return await followRun(runId, recordId, context, operations);
  } catch (error) {
    // Nobody follows the run any more, so it should not go on unseen.
    await operations.cancel(runId).catch(() => {});
    throw error;
  }
}

/** Waits until the run is over and has released the device. */
async function followRun(
  runId: string,
  recordId: string,
  context: BatchContext,
  operations: BatchOperations,
): Promise<MobileRun> {
  const { projectId, runnerId, stopped, progress } = context;
  let isCancelled = false;
  let unconfirmedReads = 0;
  while (true) {
    if (stopped() && !isCancelled) {
      isCancelled = true;
      await untilAnswered(() => operations.cancel(runId), context, operations);
    }
    const run = await untilAnswered(() => operations.run(runId), context, operations);
    const isQueuedRun =
      run.id === runId &&
      run.projectId === projectId &&
      run.testRunnerId === runnerId &&
      run.testCaseRecordId === recordId;
    if (!isQueuedRun) throw new Error('RUN_SCOPE_MISMATCH');

    const isOver = TERMINAL_RUN_STATUSES.includes(run.status);
    const holdsDevice = isOver && !isDeviceReleased(run);
    progress({ recordId, runId, status: holdsDevice ? 'CLEANUP' : run.status, verdict: run.overallVerdict });
    if (isOver && !holdsDevice) return run;
    if (holdsDevice) unconfirmedReads += 1;
    if (unconfirmedReads === maxUnconfirmedReads) throw new Error('DEVICE_CLEANUP_UNCONFIRMED');
    await operations.wait();
  }
}

/**
 * Repeats a request until the service has done it or refused it. Once the batch is stopped, there is one more try, as
 * the user can't close the dialog before the batch has ended.
 */
async function untilAnswered<Reply>(
  send: () => Promise<Reply>,
  { stopped, onSilence }: BatchContext,
  { wait }: BatchOperations,
): Promise<Reply> {
  let isLastTry = false;
  for (let failures = 0; ; failures += 1) {
    try {
      const reply = await send();
      onSilence(false);
      return reply;
    } catch (error) {
      if (isLastTry || isFinalFailure(error)) throw error;
    }
    onSilence(failures > 0);
    isLastTry = stopped();
    await wait();
  }
}
