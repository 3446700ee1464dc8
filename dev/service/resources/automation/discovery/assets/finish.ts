/*
 * Closes a run once none of its chunks is PENDING, and counts what it created. Finalizing derives
 * a completion reason from the exploration and the chunks, turns it into COMPLETED or PARTIAL,
 * begins a new epoch with that status and then confirms the cleanup on the ended run. The results
 * route only reads, and takes its numbers from the chunks' mappings.
 */
import {
  AssetFinishCommand,
  AssetFinishReceipt,
} from '../../../../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import { get, type Route } from '../../../../core/routes.ts';
import type { DiscoveryRun, ExplorationChunk } from '../../../../records/discovery.ts';
import { refuseDiscovery } from '../refuse-discovery.ts';
import { confirmCleanup } from '../run-end.ts';
import { agentStep, onlyOnce, projectPath, reading, runOf } from '../run-routes.ts';
import { beginEpoch, currentFields, summaryOf } from '../run-state.ts';
import { chunksOf, mustFinalize, planOf } from './chunks.ts';

/** The end of a run whose assets are done, and what it has brought. */
export const assetFinishRoutes: Route[] = [
  agentStep('asset-plan/finalize', AssetFinishCommand, AssetFinishReceipt, (call) => {
    const { run, body, db } = call;
    // The key holds the commandRef, so a finish under another commandRef is a command of its own
    // and has to pass the checks below.
    return onlyOnce(call, run, `finish ${body.commandRef}`, body, () => {
      mustFinalize(run, body);
      planOf(db, run, body);
      const chunks = chunksOf(db, run);
      // A plan without chunks passes here, as nothing in it is left open.
      if (chunks.some(({ status }) => status === 'PENDING')) refuseDiscovery('VERSION_CONFLICT');
      const completionReason = reasonOf(run, chunks);
      // Any reason but EXPLORATION_COMPLETE makes the run PARTIAL, even when all its chunks were
      // applied.
      const status = completionReason === 'EXPLORATION_COMPLETE' ? 'COMPLETED' : 'PARTIAL';
      const ended = beginEpoch(call, run, `RUN_${status}`, { status, completionReason, hold: null });
      // Needs the ended run, so it follows beginEpoch. Its event has a sequence of its own,
      // reported beside that of the ending.
      const { lastEventSequence: cleanupEventSequence } = confirmCleanup(call, ended);
      return {
        projectId: run.projectId,
        runId: run.id,
        planHash: body.planHash,
        commandRef: body.commandRef,
        originalRunVersion: run.version,
        acceptedRunVersion: ended.version,
        originalExecutionEpoch: run.executionEpoch,
        executionEpoch: ended.executionEpoch,
        status,
        completionReason,
        errorCode: null,
        eventSequence: ended.lastEventSequence,
        cleanupEventSequence,
        deviceReleaseConfirmed: true,
        ...currentFields(ended),
      };
    });
  }),

  get(`${projectPath}/runs/:runId/results`, reading, (call) => {
    const { project, params, user, db } = call;
    const run = runOf(call, project, params.runId);
    // Counts go by mapping, not by status: a chunk without one adds nothing.
    const applied = chunksOf(db, run).map(({ mapping }) => mapping);
    return {
      run: summaryOf(call, run, user.id),
      createdDesigns: applied.flatMap((mapping) => mapping?.createdDesigns ?? []).length,
      createdTestCases: applied.flatMap((mapping) => mapping?.createdTestCases ?? []).length,
    };
  }),
];

/** The first thing that kept the run from being complete. */
function reasonOf({ finishReason }: DiscoveryRun, chunks: ExplorationChunk[]) {
  // A reason from the exploration itself outweighs whatever became of the chunks.
  if (finishReason && finishReason !== 'EXPLORATION_COMPLETE') return finishReason;
  if (chunks.some(({ status }) => status !== 'APPLIED')) return 'GENERATION_FAILED';
  // With two applied chunks, one written and one from the screens route, the result is
  // SCREENS_ONLY and the run ends as PARTIAL.
  return chunks.some(({ draft }) => !draft?.isWritten) ? 'SCREENS_ONLY' : 'EXPLORATION_COMPLETE';
}
