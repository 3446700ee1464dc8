/*
 * Takes a planned run through its parts while it is FINALIZING. For each chunk a draft is written,
 * with test cases by asset-batches or without them by the screens route, and then its status is
 * settled; progress only reads. The draft is stored on the chunk record, and batchOf derives from
 * it the hash and counts that the caller receives. A chunk's mapping marks it as applied: from
 * then on no new draft is made, and only then can it be settled as APPLIED. The exported helpers
 * do the lookups and checks that finishing the run needs too.
 */
import {
  AssetBatchReceipt,
  AssetBatchRequest,
} from '../../../../../../shared/contracts/discovery/assets/asset-batch.ts';
import {
  type AssetChunk,
  AssetPlanRef,
} from '../../../../../../shared/contracts/discovery/assets/asset-plan.ts';
import {
  AssetChunkSettle,
  AssetChunkSettleReceipt,
  AssetPlanStatus,
  ScreensOnlyApplyReceipt,
} from '../../../../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import type { RunFence } from '../../../../../../shared/contracts/discovery/run-fence.ts';
import type { Route } from '../../../../core/routes.ts';
import type { DiscoveryRun, ExplorationChunk, ExplorationPlan } from '../../../../records/discovery.ts';
import type { Records } from '../../../../records/records.ts';
import { traceExchange } from '../ai-traces.ts';
import { actualModel, mustBeProven } from '../models.ts';
import { refuseDiscovery } from '../refuse-discovery.ts';
import { agentStep } from '../run-routes.ts';
import { currentFields, mustBe, mustStandAt } from '../run-state.ts';
import { batchOf, draftChunk } from './draft.ts';

/**
 * Every answer of asset-batches takes its deadlineAt from this number, whether it is PROCESSING,
 * FAILED or SUCCEEDED.
 */
const requestLength = 75_000;

/** The parts of a plan: each is written, applied and closed by itself, and none twice. */
export const assetChunkRoutes: Route[] = [
  agentStep('asset-plan/progress', AssetPlanRef, AssetPlanStatus, ({ run, body, db }) => {
    const { id: planId, plan } = planOf(db, run, body);
    const chunks = chunksOf(db, run).map(({ batchRef, status }) => ({ batchRef, status }));
    const countOf = (wanted: ExplorationChunk['status']) =>
      chunks.filter(({ status }) => status === wanted).length;
    // Also decides allChunksSettled, so a plan without chunks counts as settled from the start.
    const pending = countOf('PENDING');
    return {
      projectId: run.projectId,
      runId: run.id,
      planId,
      ...body,
      chunks,
      counts: {
        pending,
        applied: countOf('APPLIED'),
        failed: countOf('FAILED'),
        skipped: countOf('SKIPPED'),
        unknown: countOf('UNKNOWN'),
      },
      allChunksSettled: pending === 0,
      excludedTransitions: plan.skipped.length,
      unavailableScreens: plan.unavailableScreens.length,
    };
  }),

  /** The model writes designs and test cases, as often as its budget allows. */
  agentStep('asset-batches', AssetBatchRequest, AssetBatchReceipt, (call) => {
    const { run, body, db, clock, explorer } = call;
    const { requestRef, batchRef, probeId } = body;
    // State, model proof and chunk are checked in this order before anything is drafted or
    // counted, so a refused request uses up none of the budget.
    mustFinalize(run, body);
    const { projectId, userId, selectedModel } = run;
    mustBeProven(db, clock, { projectId, userId, model: selectedModel, probeId });
    const chunk = chunkOf(db, run, batchRef);
    const about = { projectId, runId: run.id, requestRef, batchRef, selectedModel };
    const deadlineAt = clock.iso(requestLength);
    const nothing = { replayed: false, actualModel: null, usage: null, batch: null };
    // Answers before any draft is made: the chunk stays as it is and assetCalls does not grow, so
    // the same request can be sent again later.
    if (explorer.isWriting) {
      const working = { status: 'PROCESSING', safeErrorCode: null, attemptCount: 1 } as const;
      return { ...about, ...working, ...nothing, deadlineAt };
    }
    // The budget stops new writing only. A chunk whose written draft exists passes even when
    // assetCalls has reached the limit, because returning it costs no call. Here attemptCount is
    // 0, since nothing was tried.
    if (!chunk.draft?.isWritten && run.assetCalls >= DISCOVERY_LIMITS.assetCalls) {
      const failure = { status: 'FAILED', safeErrorCode: 'QUOTA_EXCEEDED', attemptCount: 0 } as const;
      return { ...about, ...failure, ...nothing, deadlineAt };
    }
    // A draft from the screens route has isWritten false and so is no replay: it is replaced by a
    // written one, and that counts as a call.
    const replayed = chunk.draft?.isWritten === true;
    const written = replayed ? chunk : draftInto(db, run, chunk, true);
    // Counted after draftInto, which refuses a chunk that has a mapping; such a refusal leaves the
    // count alone.
    if (!replayed) db.discoveryRuns.change(run, { assetCalls: run.assetCalls + 1 });
    // isWritten is our own mark on the draft and no part of the answer that goes into the trace.
    const { isWritten: _, ...answer } = written.draft ?? refuseDiscovery('INTERNAL_ERROR');
    const prompt = {
      task: 'Write designs and test cases.',
      screens: body.screenRefs,
      ways: body.transitionRefs,
    };
    // A replay exchanges nothing with the model, so it leaves no second trace and reports no
    // usage.
    const usage = replayed
      ? null
      : traceExchange(call, run, { requestRef, purpose: 'ASSETS', prompt }, { answer, rationale: null });
    const batch = batchOf(db, run, written);
    const success = { status: 'SUCCEEDED', safeErrorCode: null, attemptCount: 1 } as const;
    return { ...about, ...success, replayed, actualModel, usage, deadlineAt, batch };
  }),

  /** Designs without the model's help. */
  agentStep(
    'asset-plan/chunks/:batchRef/screens',
    AssetPlanRef,
    ScreensOnlyApplyReceipt,
    ({ run, body, params, db }) => {
      mustFinalize(run, body);
      planOf(db, run, body);
      const chunk = chunkOf(db, run, params.batchRef);
      // Must compare with false: without a draft the value is undefined, and one has to be made. A
      // written draft is replaced too, which drops its test cases, unless the chunk has a mapping;
      // then draftInto refuses.
      const replayed = chunk.draft?.isWritten === false;
      const batch = batchOf(db, run, replayed ? chunk : draftInto(db, run, chunk, false));
      const about = { projectId: run.projectId, runId: run.id, ...body, mode: 'SCREENS_ONLY' } as const;
      return { ...about, replayed, batch };
    },
  ),

  agentStep(
    'asset-plan/chunks/:batchRef/settle',
    AssetChunkSettle,
    AssetChunkSettleReceipt,
    ({ run, body, params, db }) => {
      mustFinalize(run, body);
      planOf(db, run, body);
      const { planHash, status, errorCode } = body;
      const chunk = chunkOf(db, run, params.batchRef);
      // A chunk leaves PENDING once. Later calls change nothing and may only repeat what was
      // settled.
      const replayed = chunk.status !== 'PENDING';
      // A chunk settled as FAILED can be reported as FAILED again with the same errorCode, but
      // APPLIED or another errorCode is a conflict.
      const isOther = replayed && (chunk.status !== status || chunk.errorCode !== errorCode);
      const isMissing = status === 'APPLIED' && !chunk.mapping;
      if (isOther || isMissing) refuseDiscovery('VERSION_CONFLICT');
      if (!replayed) db.explorationChunks.change(chunk, { status, errorCode });
      // The hash is given for APPLIED alone, because batchOf refuses a chunk without a draft, and
      // one that failed or was skipped may have none.
      return {
        projectId: run.projectId,
        runId: run.id,
        planHash,
        batchRef: chunk.batchRef,
        status,
        errorCode,
        payloadHash: status === 'APPLIED' ? batchOf(db, run, chunk).payloadHash : null,
        originalRunVersion: run.version,
        originalExecutionEpoch: run.executionEpoch,
        ...currentFields(run),
        replayed,
      };
    },
  ),
];

/**
 * Guards each step that changes or closes a part: the caller's fence must match the run before its
 * status is looked at.
 */
export function mustFinalize(run: DiscoveryRun, fence: RunFence): void {
  mustStandAt(run, fence);
  mustBe(run, 'FINALIZING');
}

/**
 * A run without a plan is refused just like a wrong hash, so callers can rely on getting the very
 * plan they named.
 */
export function planOf(db: Records, run: DiscoveryRun, { planHash }: { planHash: string }): ExplorationPlan {
  const plan = db.explorationPlans.where({ runId: run.id }).first();
  return plan?.planHash === planHash ? plan : refuseDiscovery('VERSION_CONFLICT');
}

export const chunksOf = (db: Records, run: DiscoveryRun): ExplorationChunk[] =>
  db.explorationChunks.where({ runId: run.id }).all();

/**
 * Looked up within the run, so a batchRef that belongs to another run is refused as invalid input.
 */
export const chunkOf = (db: Records, run: DiscoveryRun, batchRef: string): ExplorationChunk =>
  db.explorationChunks.where({ runId: run.id, batchRef }).first() ?? refuseDiscovery('INPUT_INVALID');

/** What is in the project already is not written anew. */
function draftInto(
  db: Records,
  run: DiscoveryRun,
  chunk: ExplorationChunk,
  isWritten: boolean,
): ExplorationChunk {
  // A new draft would change the payloadHash of what has been applied.
  if (chunk.mapping) refuseDiscovery('VERSION_CONFLICT');
  // The chunk record carries the planHash it was created under, so it can itself serve as the
  // reference to its plan.
  const { plan } = planOf(db, run, chunk);
  // The record holds only the state of a part; which screens and transitions belong to it stands
  // in the plan.
  const planned: AssetChunk =
    plan.chunks.find(({ batchRef }) => batchRef === chunk.batchRef) ?? refuseDiscovery('INPUT_INVALID');
  return db.explorationChunks.change(chunk, { draft: draftChunk(db, run, plan, planned, isWritten) });
}
