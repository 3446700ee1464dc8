import { z } from 'zod';
import { MobileRunSummary, WorkerRunRef } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import type { BoundUserContext } from '../../../core/session/bound-user-api.ts';
import { createJsonExchange } from '../../../core/session/json-exchange.ts';

const limits = { timeoutMs: 2000, maxResponseBytes: 524_288 };
const { testCaseId, testCaseTitle, appId, scenarioVersion } = MobileRunSummary.shape;

export type RunSummaryReader = { read: (run: WorkerRunRef) => Promise<MobileRunSummary | null> };

/** Reads, in the user's name, what a run tests. */
export function createRunSummaryReader(context: BoundUserContext): RunSummaryReader {
  const exchange = createJsonExchange(context, limits);
  return {
    async read(run) {
      const { runId } = WorkerRunRef.parse(run);
      const { status, data } = await exchange(`/api/mobile-automation/runs/${runId}`, 'GET');
      return status === 200 ? buildWorkerRunSummary(data, run) : null;
    },
  };
}

/** Null for the document of another run; what it doesn't tell, or tells in another form, is left out. */
export function buildWorkerRunSummary(document: unknown, run: WorkerRunRef): MobileRunSummary | null {
  const projectId = z.literal(run.projectId);
  const RunDocument = z.object({
    id: z.literal(run.runId),
    projectId,
    scenarioVersionId: z.string(),
    scenarioVersion: z.object({
      id: z.string(),
      projectId,
      testCaseId: testCaseId.catch(null),
      versionNumber: scenarioVersion.catch(null),
      sourceTestCaseSnapshot: z.unknown().optional(),
    }),
    scenarioSnapshot: z.object({ appId: appId.catch(null) }).catch({ appId: null }),
  });
  const { data } = RunDocument.safeParse(document);
  const version = data?.scenarioVersion;
  if (!version || version.id !== data.scenarioVersionId) return null;

  const Snapshot = z.object({
    schemaVersion: z.literal(1),
    testCase: z.object({ id: z.literal(version.testCaseId), projectId, title: testCaseTitle }),
  });
  return {
    ...run,
    testCaseId: version.testCaseId,
    testCaseTitle: Snapshot.safeParse(version.sourceTestCaseSnapshot).data?.testCase.title ?? null,
    appId: data.scenarioSnapshot.appId,
    appVersion: null,
    scenarioVersion: version.versionNumber,
  };
}
