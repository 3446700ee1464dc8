import { useQuery } from '@tanstack/react-query';
import { statusOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { flowChartSnapshotsKey } from '../milestones/milestone-keys.ts';
import type { RecordStatus, StepResultStatus } from '../milestones/milestone-records.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';

export type FlowChartConnection = {
  id: string;
  sourceDesignSnapshotId: string;
  targetDesignSnapshotId: string;
};

export type DesignSnapshot = {
  id: string;
  title: string;
  description: string;
  imageUrl: string;
  displayOrder: number;
  prds: { id: string; ruleGroupTitle: string; description: string }[];
  testCases: {
    id: string;
    title: string;
    testPlanTitle: string;
    runnerName: string;
    resultStatus: RecordStatus;
  }[];
};

/** The designs as they were when a milestone was completed, with what was tested. It never changes. */
export type FlowChartSnapshot = {
  title: string;
  archivedAt: string;
  designs: DesignSnapshot[];
  connections: FlowChartConnection[];
};

export type ArchivedStep = {
  sourceStepResultId?: string;
  sourceTestCaseStepId?: string;
  displayOrder: number;
  status: StepResultStatus;
  title: string;
  descriptionHTML: string;
  expectedResultHTML: string;
  designTitle: string;
  designImageUrl: string;
};

export type ArchivedMemo = {
  sourceMemoId: string;
  authorName: string;
  createdAt: string;
  contentHTML: string;
};

export type ArchivedTestCase = {
  snapshot: Pick<FlowChartSnapshot, 'title' | 'archivedAt'>;
  platform: string;
  resultStatus: RecordStatus;
  title: string;
  description: string;
  testPlanTitle: string;
  runnerName: string;
  sectionTitle: string;
  testerName: string;
  steps: ArchivedStep[];
  memos: ArchivedMemo[];
};

export const fetchFlowChartSnapshot = (projectId: string, snapshotId: string) =>
  api.get<FlowChartSnapshot>(`/projects/${projectId}/flow-chart-snapshots/${snapshotId}`, undefined, {
    skipRetry: true,
    shape: shapes.flowChart,
  });

export const fetchFlowChartSnapshotTestCase = (
  projectId: string,
  snapshotId: string,
  testCaseSnapshotId: string,
) =>
  api.get<ArchivedTestCase>(
    `/projects/${projectId}/flow-chart-snapshots/${snapshotId}/test-cases/${testCaseSnapshotId}`,
    undefined,
    { skipRetry: true, shape: shapes.archivedTestCase },
  );

/** Why asking again can't help: the user may not see the record, or it is gone. */
export function accessRefusal(error: unknown): 'forbidden' | 'notFound' | undefined {
  const status = statusOf(error);
  if (status === 403) return 'forbidden';
  return status === 404 ? 'notFound' : undefined;
}

const flowChartSnapshotRetry = (failures: number, error: unknown) => failures < 2 && !accessRefusal(error);

export function useFlowChartSnapshot(projectId: string, snapshotId: string | null, enabled = true) {
  return useQuery({
    queryKey: [...flowChartSnapshotsKey(projectId), 'detail', snapshotId],
    queryFn: async () => {
      if (!snapshotId) throw new Error('Snapshot ID is required.');
      return requireData((await fetchFlowChartSnapshot(projectId, snapshotId)).data);
    },
    enabled: Boolean(projectId && snapshotId) && enabled,
    retry: flowChartSnapshotRetry,
  });
}

export function useFlowChartSnapshotTestCase(
  projectId: string,
  snapshotId: string | null,
  testCaseSnapshotId: string | null,
  enabled = true,
) {
  return useQuery({
    queryKey: [...flowChartSnapshotsKey(projectId), snapshotId, 'test-case', testCaseSnapshotId],
    queryFn: async () => {
      if (!snapshotId || !testCaseSnapshotId)
        throw new Error('Snapshot and Test Case snapshot IDs are required.');
      const reply = await fetchFlowChartSnapshotTestCase(projectId, snapshotId, testCaseSnapshotId);
      return requireData(reply.data);
    },
    enabled: Boolean(projectId && snapshotId && testCaseSnapshotId) && enabled,
    retry: flowChartSnapshotRetry,
  });
}
