import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { otherPending } from '../cached-views.ts';
import { milestoneKeys, testRecordKeys, testRunnerKeys } from '../milestones/milestone-keys.ts';
import { useRepeatableCreate } from '../repeatable-create.ts';
import { api } from '../service-calls.ts';
import { createRecord, readNewVersion, updateRecord } from '../writes/record-writes.ts';
import { showChange, takeBackChange } from '../writes/shown-change.ts';
import {
  beginTreeWrite,
  readAfterFailure,
  refreshAfterWrite,
  type Tree,
  type TreeVersion,
  treeWrite,
  writeTree,
} from './hierarchy-writes.ts';
import { moveTestCase } from './moves.ts';
import { testCaseKeys } from './test-case-keys.ts';
import { applyTestCasePatch, buildOptimisticTestCase } from './test-case-patch.ts';
import { hierarchyQuery, testCaseQuery } from './test-case-queries.ts';
import type { TestCaseCreateInput, TestCaseMoveRequest, TestCaseUpdatePayload } from './test-case-records.ts';
import {
  addTestCase,
  changeTestCase,
  editHierarchy,
  getHierarchy,
  getMapping,
  removeTestCases,
  settlePlaceholder,
  settleTestCase,
  testCaseViews,
} from './test-case-views.ts';

export const deleteTestCaseRequest = (
  id: string,
  projectId: string,
  expectedVersion: TreeVersion['expectedVersion'],
  versionScope?: 'mapping',
) => api.delete(`/testcases/${id}`, { projectId, expectedVersion, versionScope });

export const reorderTestCasesRequest = (request: TestCaseMoveRequest) =>
  api.post('/testcases/reorder', request);

export const useTestCaseEditorSnapshot = (projectId: string) => useQuery(hierarchyQuery(projectId));

export const useTestCase = (id: string, projectId: string) => useQuery(testCaseQuery(id, projectId));

/** `showFailure` is for a form that says itself what went wrong. */
export function useCreateTestCase(showFailure: (error: unknown) => void = showApiErrorModal) {
  const client = useQueryClient();
  const creation = useRepeatableCreate();
  return useMutation({
    mutationKey: testCaseKeys.writes,
    mutationFn: (input: TestCaseCreateInput) =>
      createRecord(client, treeWrite(input.projectId), () => {
        const create = async (body: TestCaseCreateInput) =>
          requireData((await apiService.createTestCase(body)).data);
        // A form that repeats its create brings the key.
        return input.idempotencyKey ? create(input) : creation.send(input, create);
      }),
    onMutate: async (input) => {
      const { projectId } = input;
      await beginTreeWrite(client, projectId);
      const placeholder = buildOptimisticTestCase(input, getHierarchy(client, projectId));
      const stepDesignIds = new Set(input.steps?.flatMap((step) => step.designIds));
      addTestCase(client, placeholder, [...stepDesignIds]);
      return { placeholderId: placeholder.id };
    },
    onSuccess: (record, { projectId }, { placeholderId }) => {
      settlePlaceholder(client, projectId, placeholderId, record);
    },
    onError: (error, { projectId }, context) => {
      removeTestCases(client, projectId, ({ id }) => id === context?.placeholderId);
      showFailure(error);
    },
    onSettled: (_record, _error, { projectId }) => refreshAfterWrite(client, projectId),
  });
}

type TestCaseUpdate = { id: string; payload: TestCaseUpdatePayload };

function showUpdate(client: QueryClient, projectId: string, { id, payload }: TestCaseUpdate): void {
  const sections =
    getHierarchy(client, projectId)?.sections ?? getMapping(client, projectId)?.testCaseSections ?? [];
  changeTestCase(client, projectId, id, (entry) => applyTestCasePatch(entry, payload, sections));
}

/** Shows the updates that aren't stored yet once more, as an answer has just covered them. */
function showPendingUpdates(client: QueryClient, projectId: string, own: TestCaseUpdate): void {
  for (const update of otherPending(client, testCaseKeys.updates(projectId), own)) {
    showUpdate(client, projectId, update);
  }
}

/** `showFailure` is for a form that says itself what went wrong. */
export function useUpdateTestCase(
  projectId: string,
  showFailure: (error: unknown) => void = showApiErrorModal,
) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.updates(projectId),
    mutationFn: ({ id, payload }: TestCaseUpdate) =>
      updateRecord(client, treeWrite(projectId), id, payload, async (body) =>
        requireData((await apiService.updateTestCase(id, { ...body, projectId })).data),
      ),
    onMutate: async (update) => {
      const others = [testCaseKeys.detail(update.id, projectId), testCaseKeys.lists(projectId)];
      await beginTreeWrite(client, projectId, ...others);
      return showChange(client, testCaseViews(projectId, update.id), () =>
        showUpdate(client, projectId, update),
      );
    },
    onSuccess: (record, update) => {
      settleTestCase(client, projectId, record);
      showPendingUpdates(client, projectId, update);
    },
    onError: (error, _update, context) => {
      takeBackChange(client, context);
      showFailure(error);
    },
    onSettled: (_record, _error, { id }) =>
      refreshAfterWrite(
        client,
        projectId,
        testCaseKeys.detail(id, projectId),
        testRecordKeys.all,
        testRecordKeys.stepResults,
        testRunnerKeys.all,
        milestoneKeys.all,
      ),
  });
}

export function useDeleteTestCase(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.writes,
    mutationFn: async ({ id, ...seen }: { id: string } & TreeVersion) => {
      const deleted = ({ testCases }: Tree) => testCases.filter((testCase) => testCase.id === id);
      const reply = await writeTree(client, projectId, seen, deleted, (version) =>
        deleteTestCaseRequest(id, projectId, version, seen.versionScope),
      );
      return reply.data;
    },
    onMutate: async ({ id }) => {
      await beginTreeWrite(client, projectId, testCaseKeys.all);
      return showChange(client, testCaseViews(projectId), () =>
        removeTestCases(client, projectId, (testCase) => testCase.id === id),
      );
    },
    onSuccess: (_reply, { id }) => {
      client.removeQueries({ queryKey: testCaseKeys.detail(id, projectId), exact: true });
    },
    onError: (error, _deletion, context) => {
      takeBackChange(client, context);
      showApiErrorModal(error);
    },
    onSettled: () => refreshAfterWrite(client, projectId),
  });
}

/**
 * Moves a test case within its section or into another. Nothing changes in the cache before the service has
 * answered: `useHierarchyWithPendingMoves` shows the move meanwhile.
 */
export function useMoveTestCase(projectId = '') {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.moves(projectId),
    mutationFn: async (request: TestCaseMoveRequest) => {
      const { projectId, movedId } = request;
      const moved = ({ testCases }: Tree) => testCases.filter(({ id }) => id === movedId);
      const reply = await writeTree(client, projectId, request, moved, async (expectedVersion) => {
        const stored = await reorderTestCasesRequest({ ...request, expectedVersion });
        await readNewVersion(client, getHierarchy(client, projectId)?.testCases, movedId, () =>
          apiService.fetchTestCase(movedId, projectId),
        );
        return stored;
      });
      return reply.data;
    },
    onMutate: (request) => beginTreeWrite(client, request.projectId),
    onSuccess: (_reply, request) => {
      editHierarchy(client, request.projectId, (tree) => moveTestCase(tree, request));
      refreshAfterWrite(
        client,
        request.projectId,
        testCaseKeys.anyDetail(request.movedId),
        testRecordKeys.all,
      );
    },
    onError: (error, request) => {
      showApiErrorModal(error);
      return readAfterFailure(client, request.projectId, error);
    },
  });
}
