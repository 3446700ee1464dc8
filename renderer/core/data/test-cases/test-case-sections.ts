import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { cancelReads, changeRecord, editViews, invalidate, restoreViews } from '../cached-views.ts';
import { mappingSnapshotKeys } from '../designs/design-keys.ts';
import { invalidateMappingQueries } from '../designs/mapping.ts';
import type { Paged } from '../paged.ts';
import { useRepeatableCreate } from '../repeatable-create.ts';
import { api } from '../service-calls.ts';
import type { HierarchyVersion, UpdatedAt } from '../version-tokens.ts';
import {
  hierarchyWriteScope,
  noteHierarchyWrite,
  readAfterFailure,
  refreshAfterWrite,
  type TreeVersion,
  versionToSend,
} from './hierarchy-writes.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';
import type { SectionCreateInput, TestCaseSection } from './test-case-records.ts';
import type { SectionListParams } from './test-case-requests.ts';
import { editSections, rememberSnapshots, removeSection, testCaseListQueries } from './test-case-views.ts';

export type SectionUpdatePayload = Partial<
  Pick<TestCaseSection, 'title' | 'description' | 'parentSectionId'>
> & { expectedUpdatedAt: UpdatedAt };

export type SectionMoveRequest = {
  projectId: string;
  movedId: string;
  /** The new neighbours among the siblings, null at either end. */
  beforeId: string | null;
  afterId: string | null;
  expectedVersion: HierarchyVersion;
};

export const fetchTestCaseSection = (id: string, projectId: string) =>
  api.get<TestCaseSection>(`/testcasesections/${id}`, { projectId });

export const updateTestCaseSection = (id: string, body: SectionUpdatePayload & { projectId: string }) =>
  api.patch<TestCaseSection>(`/testcasesections/${id}`, body);

export const deleteTestCaseSection = (
  id: string,
  projectId: string,
  expectedVersion: TreeVersion['expectedVersion'],
  versionScope?: 'mapping',
) => api.delete(`/testcasesections/${id}`, { projectId, expectedVersion, versionScope });

export const reorderTestCaseSections = (request: SectionMoveRequest) =>
  api.post('/testcasesections/reorder', request);

/** One page of a project's sections; searches that differ in outer spaces only share their entry. */
export function useTestCaseSections({ projectId, page = 1, size = 20, search = '' }: SectionListParams) {
  const term = search.trim();
  return useQuery({
    queryKey: testCaseSectionKeys.list(projectId, { page, size, search: term }),
    queryFn: async () =>
      requireData((await apiService.fetchTestCaseSections({ projectId, page, size, search: term })).data),
    enabled: projectId !== '',
  });
}

export function useTestCaseSection(id: string | null, projectId: string) {
  return useQuery({
    queryKey: testCaseSectionKeys.detail(id ?? '', projectId),
    queryFn: async () => {
      if (!id || !projectId) throw new Error('TestCaseSection and Project IDs are required');
      return requireData((await fetchTestCaseSection(id, projectId)).data);
    },
    enabled: Boolean(id && projectId),
  });
}

export function useCreateTestCaseSection() {
  const client = useQueryClient();
  const creation = useRepeatableCreate();
  return useMutation({
    mutationFn: (input: SectionCreateInput) =>
      creation.send(input, async (body) => requireData((await apiService.createTestCaseSection(body)).data)),
    onSuccess: (section, { projectId }) => {
      noteHierarchyWrite(client, projectId);
      showStoredSection(client, projectId, section);
      void refreshSections(client, projectId);
    },
    onError: showApiErrorModal,
  });
}

/** Gives a section another title, colour or parent. */
export function useUpdateTestCaseSection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async ({ id, payload }: { id: string; payload: SectionUpdatePayload }) =>
      requireData((await updateTestCaseSection(id, { ...payload, projectId })).data),
    onMutate: async ({ id, payload: { expectedUpdatedAt: _version, ...change } }) => {
      const lists = testCaseSectionKeys.lists(projectId);
      const snapshots = [testCaseKeys.hierarchy(projectId), mappingSnapshotKeys.project(projectId)];
      await cancelReads(client, lists, ...snapshots);
      const views = [...rememberSnapshots(client, projectId), ...client.getQueriesData({ queryKey: lists })];
      const edit = (sections: TestCaseSection[]) =>
        changeRecord(sections, id, (section) => ({ ...section, ...change }));
      editSections(client, projectId, edit);
      editViews<Paged<TestCaseSection>>(client, lists, (page) => ({ ...page, data: edit(page.data) }));
      return { views };
    },
    onSuccess: (section) => {
      noteHierarchyWrite(client, projectId);
      showStoredSection(client, projectId, section);
      void invalidate(client, testCaseSectionKeys.anyDetail(section.id));
      void refreshSections(client, projectId);
    },
    onError: (error, _change, context) => {
      if (context) restoreViews(client, context.views);
      showApiErrorModal(error);
      return readAfterFailure(client, projectId, error);
    },
  });
}

/** Deletes a section with all below it, the test cases included. */
export function useDeleteTestCaseSection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.writes,
    scope: hierarchyWriteScope(projectId),
    mutationFn: async (deletion: { id: string } & TreeVersion) => {
      const version = await versionToSend(client, projectId, deletion);
      return deleteTestCaseSection(deletion.id, projectId, version, deletion.versionScope);
    },
    onMutate: async ({ id }) => {
      await cancelReads(client, mappingSnapshotKeys.project(projectId), testCaseKeys.all);
      const views = [...rememberSnapshots(client, projectId), ...testCaseListQueries(client, projectId)];
      removeSection(client, projectId, id);
      return { views };
    },
    onSuccess: () => {
      noteHierarchyWrite(client, projectId);
      refreshAfterWrite(client, projectId);
    },
    onError: (error, _deletion, context) => {
      if (context) restoreViews(client, context.views);
      showApiErrorModal(error);
      return readAfterFailure(client, projectId, error);
    },
  });
}

/** Moves a section among its siblings; pending until the new order has been read, as `useMoveTestCase`. */
export function useReorderTestCaseSections(projectId = '') {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseSectionKeys.moves(projectId),
    scope: hierarchyWriteScope(projectId),
    mutationFn: async (request: SectionMoveRequest) => {
      const expectedVersion = await versionToSend(client, request.projectId, request);
      return reorderTestCaseSections({ ...request, expectedVersion });
    },
    onSuccess: (_reply, request) => noteHierarchyWrite(client, request.projectId),
    onError: showApiErrorModal,
    onSettled: async () => {
      void invalidateMappingQueries(client);
      if (!projectId) return;
      void invalidate(client, testCaseSectionKeys.lists(projectId));
      await invalidate(client, testCaseKeys.hierarchy(projectId));
    },
  });
}

/** Shows what the service has stored without waiting for the snapshots to be read again. */
function showStoredSection(client: QueryClient, projectId: string, stored: TestCaseSection): void {
  editSections(client, projectId, (sections) =>
    sections.some((section) => section.id === stored.id)
      ? changeRecord(sections, stored.id, () => stored)
      : [...sections, stored],
  );
}

async function refreshSections(client: QueryClient, projectId: string): Promise<void> {
  await Promise.all([
    invalidate(client, testCaseSectionKeys.lists(projectId), testCaseKeys.hierarchy(projectId)),
    invalidateMappingQueries(client, projectId),
  ]);
}
