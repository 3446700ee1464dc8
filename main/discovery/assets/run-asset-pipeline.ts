import { setTimeout as wait } from 'node:timers/promises';
import type {
  AssetBatch,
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
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { isFinalStatus } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { AssetPlanRecord } from '../journals/asset-plan-journal.ts';
import { ensure } from '../run/ensure.ts';
import { outlastLimit } from '../run/outlast-limit.ts';
import { isPassingRefusal } from '../run/passing-refusal.ts';
import type { AssetCalls } from './asset-calls.ts';

const longestWritingMs = 75_000;
const writingPauseMs = 2000;

type AssetPipelineOptions = {
  calls: AssetCalls;
  record: Pick<AssetPlanRecord, 'selection' | 'planCommandRef' | 'finishCommandRef'>;
  getProbeId: () => Promise<string>;
  signal: AbortSignal;
};

type Generated =
  | { status: 'SUCCEEDED'; batch: AssetBatch | null }
  | { status: 'FAILED' | 'UNKNOWN'; errorCode: DiscoveryErrorCode | null };

/**
 * Makes the results of a run, chunk by chunk, and finishes the run. What was settled before is left alone, so that the
 * work can be taken up again at any point.
 */
export async function runAssetPipeline({
  calls,
  record,
  getProbeId,
  signal,
}: AssetPipelineOptions): Promise<AssetFinishReceipt> {
  const { planCommandRef, finishCommandRef, selection } = record;
  const { expectedRunVersion, executionEpoch, mode, locale, screensOnlyOnFailure } = selection;
  const fence = { expectedRunVersion, executionEpoch };
  const receipt = await calls.createPlan({ commandRef: planCommandRef, ...fence, mode, locale });
  const plan: AssetPlanRef = { planHash: receipt.planHash, ...fence };

  async function generate(chunk: AssetChunk): Promise<Generated> {
    const { batchRef, requestRef, screenRefs, transitionRefs } = chunk;
    const asScreens = async (): Promise<Generated> => {
      const { batch } = await calls.generateScreens(batchRef, plan);
      return { status: 'SUCCEEDED', batch };
    };
    if (mode === 'SCREENS_ONLY') return asScreens();
    const write = async (): Promise<Written> => {
      const probeId = await getProbeId();
      const parts = { requestRef, batchRef, screenRefs, transitionRefs };
      return requestWritten(calls, { ...fence, ...parts, locale, probeId });
    };
    const { status, batch, safeErrorCode: errorCode } = await outlastLimit(signal, write).catch(asFailed);
    if (status === 'PROCESSING') throw new DiscoveryContractError('ACTION_UNKNOWN');
    if (status === 'SUCCEEDED') return { status, batch };
    return screensOnlyOnFailure ? asScreens() : { status, errorCode };
  }

  async function settle(chunk: AssetChunk): Promise<void> {
    const { batchRef } = chunk;
    const generated = await generate(chunk);
    let payloadHash: string | null = null;
    if (generated.status === 'SUCCEEDED') {
      const { batch } = generated;
      ensure(batch?.status === 'PREPARED' || batch?.status === 'APPLIED', 'VERSION_CONFLICT');
      payloadHash = batch.payloadHash;
      const { expectedGraphVersion } = batch;
      await calls.applyBatch(batchRef, { ...fence, expectedGraphVersion, payloadHash });
    }
    const end =
      generated.status === 'SUCCEEDED'
        ? { status: 'APPLIED' as const, errorCode: null }
        : { status: generated.status, errorCode: generated.errorCode };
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

type Written = Pick<AssetBatchReceipt, 'status' | 'batch' | 'safeErrorCode'>;

/** A model that stays away costs what it would have written, not what is made without it. */
function asFailed(error: unknown): Written {
  if (!(error instanceof DiscoveryContractError && isPassingRefusal(error))) throw error;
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
