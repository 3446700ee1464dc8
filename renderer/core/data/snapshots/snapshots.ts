import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { DEFAULT_DESIGN_TAG_FILTER, type DesignTagFilter } from '../designs/design-tag-filter.ts';
import { invalidateMappingQueries } from '../designs/mapping.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type {
  ProjectSnapshot,
  ProjectSnapshotSummary,
  SnapshotCreateRequest,
  SnapshotDesignDetail,
  SnapshotPage,
  SnapshotTestCaseDetail,
} from './snapshot-records.ts';

export const SNAPSHOT_PAGE_SIZE = 20;

export const snapshotQueryKey = (projectId: string) => ['project-snapshots', projectId];

const pathOf = (projectId: string) => `/projects/${projectId}/snapshots`;

export const fetchSnapshots = (projectId: string, page = 1, size = SNAPSHOT_PAGE_SIZE) =>
  api.get<SnapshotPage>(pathOf(projectId), { page, size }, { shape: shapes.snapshotPage });

export const fetchSnapshot = (projectId: string, snapshotId: string) =>
  api.get<ProjectSnapshot>(`${pathOf(projectId)}/${snapshotId}`, undefined, { shape: shapes.snapshot });

export const fetchSnapshotDesign = (projectId: string, snapshotId: string, designId: string) =>
  api.get<SnapshotDesignDetail>(`${pathOf(projectId)}/${snapshotId}/designs/${designId}`, undefined, {
    shape: shapes.snapshotDesign,
  });

export const fetchSnapshotTestCase = (projectId: string, snapshotId: string, testCaseId: string) =>
  api.get<SnapshotTestCaseDetail>(`${pathOf(projectId)}/${snapshotId}/test-cases/${testCaseId}`, undefined, {
    shape: shapes.snapshotTestCase,
  });

export const createSnapshot = (projectId: string, body: SnapshotCreateRequest) =>
  api.post<ProjectSnapshotSummary>(pathOf(projectId), body);

export function useSnapshots(projectId: string, page = 1, size = SNAPSHOT_PAGE_SIZE) {
  return useQuery({
    queryKey: [...snapshotQueryKey(projectId), page, size],
    queryFn: async () => requireData((await fetchSnapshots(projectId, page, size)).data),
    enabled: Boolean(projectId),
  });
}

export function useSnapshot(projectId: string, snapshotId: string | null) {
  return useQuery({
    queryKey: [...snapshotQueryKey(projectId), 'detail', snapshotId],
    queryFn: async () => {
      if (!projectId || !snapshotId) throw new Error('Snapshot ID is required.');
      return requireData((await fetchSnapshot(projectId, snapshotId)).data);
    },
    enabled: Boolean(projectId && snapshotId),
  });
}

export function useSnapshotDesign(projectId: string, snapshotId: string | null, designId: string | null) {
  return useQuery({
    queryKey: [...snapshotQueryKey(projectId), 'design', snapshotId, designId],
    queryFn: async () => {
      if (!projectId || !snapshotId || !designId) throw new Error('Snapshot and Design IDs are required.');
      return requireData((await fetchSnapshotDesign(projectId, snapshotId, designId)).data);
    },
    enabled: Boolean(projectId && snapshotId && designId),
  });
}

export function useSnapshotTestCase(projectId: string, snapshotId: string | null, testCaseId: string | null) {
  return useQuery({
    queryKey: [...snapshotQueryKey(projectId), 'test-case', snapshotId, testCaseId],
    queryFn: async () => {
      if (!projectId || !snapshotId || !testCaseId)
        throw new Error('Snapshot and TestCase IDs are required.');
      return requireData((await fetchSnapshotTestCase(projectId, snapshotId, testCaseId)).data);
    },
    enabled: Boolean(projectId && snapshotId && testCaseId),
  });
}

type SnapshotCreateInput = Omit<SnapshotCreateRequest, 'filter'> & { filter?: DesignTagFilter };

export function useCreateSnapshot(
  projectId: string,
  defaultFilter: DesignTagFilter = DEFAULT_DESIGN_TAG_FILTER,
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (input: SnapshotCreateInput) => {
      const reply = await createSnapshot(projectId, { ...input, filter: input.filter ?? defaultFilter });
      return requireData(reply.data);
    },
    onSuccess: () => void invalidate(client, snapshotQueryKey(projectId)),
    onError: (error) => {
      showApiErrorModal(error);
      // Somebody else may have changed what was to be saved, which the next attempt has to start from.
      void invalidateMappingQueries(client, projectId);
    },
  });
}
