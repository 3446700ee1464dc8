import { setTimeout as wait } from 'node:timers/promises';
import type {
  AssetBatchReceipt,
  AssetBatchRequest,
} from '../../../shared/contracts/discovery/assets/asset-batch.ts';
import type {
  AssetChunk,
  AssetPlanReceipt,
  AssetPlanRef,
} from '../../../shared/contracts/discovery/assets/asset-plan.ts';
import type {
  AssetFinishReceipt,
  AssetPlanStatus,
} from '../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import {
  type DiscoveryErrorCode,
  isFinalStatus,
} from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { sendAgain } from '../../core/http/send-again.ts';
import type { AssetPlanRecord } from '../journals/asset-plan-journal.ts';
import { ensure } from '../run/ensure.ts';
import { outlastFault } from '../run/outlast-fault.ts';
import { outlastLimit } from '../run/outlast-limit.ts';
import { isConflict, isFinalRefusal, isPassingRefusal, isUnproven } from '../run/passing-refusal.ts';
import type { AssetCalls } from './asset-calls.ts';

const longestWritingMs = 75_000;
const writingPauseMs = 2000;
/** Short and many, as several colleagues may be at work. */
const conflictPausesMs = Array.from({ length: 12 }, () => 500);

type AssetPipelineOptions = {
  calls: AssetCalls;
  record: Pick<AssetPlanRecord, 'selection' | 'planCommandRef' | 'finishCommandRef'>;
  getProbeId: () => Promise<string>;
  /** Called where the model has written nothing, which the service doesn't tell in the end. */
  onUnwritten: (code: DiscoveryErrorCode | null) => void;
  signal: AbortSignal;
};

type Written = Pick<AssetBatchReceipt, 'status' | 'batch' | 'safeErrorCode'>;

/**
 * Makes the results of a run, chunk by chunk, and finishes the run. What was settled before is left alone, so that the
 * work can be taken up again at any point.
 */
export async function runAssetPipeline({
  calls,
  record,
  getProbeId,
  onUnwritten,
  signal,
}: AssetPipelineOptions): Promise<AssetFinishReceipt> {
  const { planCommandRef, finishCommandRef, selection } = record;
  const { expectedRunVersion, executionEpoch, mode, locale, screensOnlyOnFailure } = selection;
  const fence = { expectedRunVersion, executionEpoch };
  const receipt = await calls.createPlan({ commandRef: planCommandRef, ...fence, mode, locale });
  const plan: AssetPlanRef = { planHash: receipt.planHash, ...fence };

  /** Puts a batch into the project. Where somebody changes the designs meanwhile, it has to be asked for anew. */
  const apply = (batchRef: string, ask: () => Promise<Written>) =>
    sendAgain(
      signal,
      async () => {
        const { status, batch, safeErrorCode: errorCode } = await ask();
        ensure(status !== 'PROCESSING', 'ACTION_UNKNOWN');
        if (status !== 'SUCCEEDED') return { status, errorCode, payloadHash: null };
        ensure(batch?.status === 'PREPARED' || batch?.status === 'APPLIED', 'VERSION_CONFLICT');
        const { expectedGraphVersion, payloadHash } = batch;
        // The change of which a refusal spoke may have been this one.
        if (batch.status === 'PREPARED')
          await calls.applyBatch(batchRef, { ...fence, expectedGraphVersion, payloadHash });
        return { status: 'APPLIED' as const, errorCode: null, payloadHash };
      },
      isConflict,
      conflictPausesMs,
    );

  async function settle({ batchRef, requestRef, screenRefs, transitionRefs }: AssetChunk): Promise<void> {
    const asScreens = async (): Promise<Written> => {
      const { batch } = await calls.generateScreens(batchRef, plan);
      return { status: 'SUCCEEDED', batch, safeErrorCode: null };
    };
    const write = async (): Promise<Written> => {
      const probeId = await outlastFault(signal, getProbeId);
      const parts = { requestRef, batchRef, screenRefs, transitionRefs };
      return requestWritten(calls, { ...fence, ...parts, locale, probeId });
    };
    // A request that was cut off comes again as it was. On a laptop that slept, its proof has run out meanwhile.
    const writeProven = () => sendAgain(signal, write, isUnproven, [0]);
    const written =
      mode === 'MODEL' && (await apply(batchRef, () => outlastLimit(signal, writeProven).catch(asFailed)));
    if (written && written.status !== 'APPLIED') onUnwritten(written.errorCode);
    const isMade = written && (written.status === 'APPLIED' || !screensOnlyOnFailure);
    const { payloadHash, ...end } = isMade ? written : await apply(batchRef, asScreens);
    const settled = await calls.settleChunk(batchRef, { ...plan, ...end }, payloadHash);
    ensure(standsAt(settled, plan), 'VERSION_CONFLICT');
  }

  // If the run was finished before, the service only repeats its end.
  if (!isFinalStatus(receipt.currentStatus)) {
    ensure(receipt.currentStatus === 'FINALIZING' && standsAt(receipt, plan), 'VERSION_CONFLICT');
    const pending = pendingChunks(receipt, await calls.readProgress(plan));
    for (const chunk of pending) await settle(chunk);
    const progress = await calls.readProgress(plan);
    pendingChunks(receipt, progress);
    ensure(progress.allChunksSettled, 'VERSION_CONFLICT');
  }
  return calls.finalize({ commandRef: finishCommandRef, ...plan });
}

/** A model that stays away or refuses costs what it would have written, not what is made without it. */
function asFailed(error: unknown): Written {
  const isOfModel = isPassingRefusal(error) || isFinalRefusal(error);
  if (!(error instanceof DiscoveryContractError && isOfModel)) throw error;
  return { status: 'FAILED', batch: null, safeErrorCode: error.code };
}

/** A request whose connection broke is still worked on when it comes again. */
async function requestWritten(calls: AssetCalls, request: AssetBatchRequest): Promise<AssetBatchReceipt> {
  let deadline: number | undefined;
  for (;;) {
    const receipt = await calls.requestBatch(request);
    // Only now does the time begin: a request alone may use it up before it gives no answer.
    deadline ??= performance.now() + longestWritingMs;
    if (receipt.status !== 'PROCESSING' || performance.now() >= deadline) return receipt;
    await wait(writingPauseMs);
  }
}

const standsAt = (
  position: { currentRunVersion: number; currentExecutionEpoch: number },
  { expectedRunVersion, executionEpoch }: AssetPlanRef,
) => position.currentRunVersion === expectedRunVersion && position.currentExecutionEpoch === executionEpoch;

/** The chunks of the plan that are still to be made. Fails if the progress is that of another plan. */
function pendingChunks({ planId, plan }: AssetPlanReceipt, progress: AssetPlanStatus): AssetChunk[] {
  const statuses = new Map(progress.chunks.map(({ batchRef, status }) => [batchRef, status]));
  const isOfPlan =
    progress.planId === planId &&
    statuses.size === plan.chunks.length &&
    plan.chunks.every(({ batchRef }) => statuses.has(batchRef));
  ensure(isOfPlan, 'PROTOCOL_UNSUPPORTED');
  return plan.chunks.filter(({ batchRef }) => statuses.get(batchRef) === 'PENDING');
}
