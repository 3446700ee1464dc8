import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../session/use-desktop-scope.ts';
import { desktopApiService as service } from './api-service.ts';
import { invalidate } from './cached-views.ts';
import { invalidateMappingQueries } from './designs/mapping.ts';
import { milestoneKeys, testPlanKeys } from './milestones/milestone-keys.ts';
import type { TestPlanCreateInput, TestRunnerCreateInput } from './milestones/milestone-records.ts';
import { invalidateRunnerQueries } from './milestones/test-runners.ts';
import { desktopQueryKeys } from './query-keys.ts';
import { treeWrite } from './test-cases/hierarchy-writes.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-cases/test-case-keys.ts';
import type { TestCaseCreateInput, TestCaseUpdatePayload } from './test-cases/test-case-records.ts';
import { settleTestCase, showNewTestCase } from './test-cases/test-case-views.ts';
import { createRecord, updateRecord } from './writes/record-writes.ts';

/** The writes of the desktop workspace. Their callers show what fails. */
export function useDesktopWorkspaceMutations(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const refresh = () =>
    invalidate(client, desktopQueryKeys.root(scope), testCaseKeys.all, testCaseSectionKeys.lists(projectId));
  const refreshHierarchy = () => {
    // A slow reading must not hold back the form that has just been saved.
    void refresh();
    void invalidateMappingQueries(client, projectId);
  };

  const createTestCase = useMutation({
    mutationFn: (input: TestCaseCreateInput) =>
      createRecord(client, treeWrite(projectId), async () => (await service.createTestCase(input)).data),
    onSuccess: (created) => {
      showNewTestCase(client, created);
      refreshHierarchy();
    },
  });

  const updateTestCase = useMutation({
    mutationFn: ({ id, input }: { id: string; input: TestCaseUpdatePayload & { projectId: string } }) =>
      updateRecord(
        client,
        treeWrite(projectId),
        id,
        input,
        async (change) => (await service.updateTestCase(id, change)).data,
      ),
    onSuccess: (stored) => {
      settleTestCase(client, projectId, stored);
      refreshHierarchy();
    },
  });

  const createSection = useMutation({
    mutationFn: (input: { title: string; idempotencyKey: string }) =>
      createRecord(
        client,
        treeWrite(projectId),
        async () => (await service.createTestCaseSection({ projectId, ...input })).data,
      ),
    onSuccess: refreshHierarchy,
  });

  const createPlan = useMutation({
    mutationFn: async (input: TestPlanCreateInput) => (await service.createTestPlan(input)).data,
    onSuccess: () =>
      Promise.all([
        refresh(),
        invalidate(
          client,
          testPlanKeys.all,
          milestoneKeys.project(projectId),
          milestoneKeys.projectDetails(projectId),
        ),
      ]),
  });

  const createRunner = useMutation({
    mutationFn: async (input: TestRunnerCreateInput) => (await service.createTestRunner(input)).data,
    onSuccess: () => Promise.all([refresh(), invalidateRunnerQueries(client, projectId)]),
  });

  return {
    createTestCase,
    updateTestCase,
    createSection,
    createPlan,
    createRunner,
  };
}
