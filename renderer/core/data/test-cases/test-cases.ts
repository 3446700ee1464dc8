/*
 * Reads the test case tree or a single test case, and deletes or moves one. Both writes start with
 * `beginTreeWrite` in `onMutate`, send their request through `writeTree`, which hands them the
 * version to send, and finish with `endTreeWrite` once they have succeeded. A deletion shows in
 * the cache at once and is taken back if it fails, whereas a move is entered into the cached tree
 * only after the service has stored it.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { apiService } from '../api-service.ts';
import { designKeys } from '../designs/design-keys.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import { api } from '../service-calls.ts';
import { readNewVersion } from '../writes/record-writes.ts';
import { showChange, takeBackChange } from '../writes/shown-change.ts';
import {
  beginTreeWrite,
  endTreeWrite,
  readAfterFailure,
  recallTree,
  refreshAfterWrite,
  type Tree,
  type TreeVersion,
  writeTree,
} from './hierarchy-writes.ts';
import { moveTestCase } from './moves.ts';
import { readOutDeletion } from './read-out.ts';
import { tellRefusedChange } from './tell-refused-change.ts';
import { testCaseKeys } from './test-case-keys.ts';
import { hierarchyQuery, testCaseQuery } from './test-case-queries.ts';
import type { TestCaseMoveRequest } from './test-case-records.ts';
import { editTree, removeTestCases, testCaseViews } from './test-case-views.ts';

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

export function useDeleteTestCase(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.writes,
    mutationFn: async ({ id, ...seen }: { id: string } & TreeVersion) => {
      const deleted = ({ testCases }: Tree) => testCases.filter((testCase) => testCase.id === id);
      // The version sent is the one `writeTree` passes to the callback, not `seen.expectedVersion`
      // directly; only `versionScope` is taken straight from `seen`.
      const reply = await writeTree(client, projectId, seen, deleted, (version) =>
        deleteTestCaseRequest(id, projectId, version, seen.versionScope),
      );
      return reply.data;
    },
    // `readOutDeletion` runs before `showChange`, while this hook hasn't yet removed the test case
    // from the views. The returned value becomes the `context` with which `onError` takes the
    // change back.
    onMutate: async ({ id }) => {
      await beginTreeWrite(client, projectId, testCaseKeys.all);
      readOutDeletion(client, projectId, id);
      return showChange(client, testCaseViews(projectId), () =>
        removeTestCases(client, projectId, (testCase) => testCase.id === id),
      );
    },
    onSuccess: (_reply, { id }) => {
      client.removeQueries({ queryKey: testCaseKeys.detail(id, projectId), exact: true });
      endTreeWrite(client, projectId, designKeys.all, testCaseKeys.details);
    },
    // The change is taken back first, so the removal is undone before `tellRefusedChange` is
    // called with the id.
    onError: (error, { id }, context) => {
      takeBackChange(client, context);
      tellRefusedChange(client, projectId, id, error);
      refreshAfterWrite(client, projectId);
    },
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
      // This `projectId` hides the hook's own, which only goes into the mutation key. The default
      // '' there therefore never reaches the service.
      const { projectId, movedId } = request;
      const moved = ({ testCases }: Tree) => testCases.filter(({ id }) => id === movedId);
      const { snapshots } = recallTree(client, projectId, request.expectedVersion);
      const known = snapshots.flatMap(({ testCases }) => testCases);
      const reply = await writeTree(client, projectId, request, moved, async (expectedVersion) => {
        const stored = await reorderTestCasesRequest({ ...request, expectedVersion });
        // Awaited inside the callback, so that `writeTree` gets the reply only after the moved
        // test case's new version has been dealt with.
        await readNewVersion(client, known, movedId, () => apiService.fetchTestCase(movedId, projectId));
        return stored;
      });
      return reply.data;
    },
    onMutate: (request) => beginTreeWrite(client, request.projectId),
    onSuccess: (_reply, request) => {
      // The tree is edited while the mutation still counts as pending, so the move is already in
      // the cache when it stops being a pending one.
      editTree(client, request.projectId, (tree) => moveTestCase(tree, request));
      endTreeWrite(client, request.projectId, testCaseKeys.details, testRecordKeys.all);
    },
    // The library waits for a promise returned here, which keeps the mutation pending until the
    // reading after the failure is done.
    onError: (error, request) => {
      tellRefusedChange(client, request.projectId, request.movedId, error);
      return readAfterFailure(client, request.projectId, error);
    },
  });
}
