import {
  keepPreviousData,
  type QueryClient,
  queryOptions,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { projectMemberKeys } from '../projects/project-keys.ts';
import { hasLeft } from '../projects/project-members.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { UpdatedAt } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { milestoneKeys, testPlanKeys, testRunnerKeys } from './milestone-keys.ts';
import type { TestRunner, TestRunnerCreateInput, TestRunnerFilter } from './milestone-records.ts';

type TestRunnerFields = Pick<TestRunner, 'name' | 'description' | 'managerId'>;
type TestRunnerUpdatePayload = Partial<TestRunnerFields> &
  Pick<TestRunner, 'managerId'> & { expectedUpdatedAt: UpdatedAt };
type TestRunnerChange = SeenChange<TestRunner, TestRunnerFields>;

export const updateTestRunner = (id: string, projectId: string, body: TestRunnerUpdatePayload) =>
  api.patch<TestRunner>(`/test-runners/${id}`, body, { projectId });

export async function deleteTestRunner(id: string, projectId: string): Promise<void> {
  await api.delete(`/test-runners/${id}`, { projectId });
}

export const testRunnerPageQuery = (filter: TestRunnerFilter) =>
  queryOptions({
    queryKey: testRunnerKeys.list(filter),
    queryFn: async () => requireData((await apiService.fetchTestRunners(filter)).data),
    enabled: Boolean(filter.projectId && (filter.testPlanId || filter.milestoneId)),
  });

/** The page stays in sight until the next one has arrived. */
export const useTestRunners = (filter: TestRunnerFilter) =>
  useQuery({ ...testRunnerPageQuery(filter), placeholderData: keepPreviousData });

export const testRunnerQuery = (id: string, projectId: string) =>
  queryOptions({
    queryKey: testRunnerKeys.detail(id, projectId),
    queryFn: async () => requireData((await apiService.fetchTestRunnerById(id, projectId)).data),
    enabled: Boolean(id && projectId),
  });

export const useTestRunner = (id: string, projectId: string) => useQuery(testRunnerQuery(id, projectId));

/** `showFailure` is for a form that says itself what went wrong. */
export function useCreateTestRunner(showFailure: (error: unknown) => void = showApiErrorModal) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (input: TestRunnerCreateInput) =>
      requireData((await apiService.createTestRunner(input)).data),
    onSuccess: (_runner, { projectId }) => invalidateRunnerQueries(client, projectId),
    onError: showFailure,
  });
}

function runnerSaving(client: QueryClient) {
  return {
    mutationFn: ({ seen, change }: TestRunnerChange) => {
      const { id, projectId } = seen;
      const read = async () => requireData((await apiService.fetchTestRunnerById(id, projectId)).data);
      return changeSeenRecord<TestRunnerFields, TestRunner, UpdatedAt>(client, {
        group: id,
        recordId: id,
        seen,
        version: seen.updatedAt,
        change,
        read,
        fieldsOf: (runner) => runner,
        versionOf: ({ updatedAt }) => updatedAt,
        send: async (fields, expectedUpdatedAt = seen.updatedAt) => {
          // The service wants the tester with every change, and another one may have been chosen since.
          const { managerId } = expectedUpdatedAt === seen.updatedAt ? seen : await read();
          const known = hasLeft(client, projectId, managerId) ? null : managerId;
          const body = { managerId: known, ...fields, expectedUpdatedAt };
          return requireData((await updateTestRunner(id, projectId, body)).data);
        },
      });
    },
    onSuccess: () => invalidate(client, testRunnerKeys.all),
    // The runner may have been changed elsewhere, which the user has to see, or its tester have left the project.
    onError: () => void invalidate(client, testRunnerKeys.all, projectMemberKeys.all),
  };
}

/** For a form that keeps what was entered. */
export function useUpdateTestRunner() {
  const saving = runnerSaving(useQueryClient());
  return useMutation({
    ...saving,
    onError: (error) => {
      showApiErrorModal(error);
      saving.onError();
    },
  });
}

/** Says who answers for a runner. */
export function useAssignRunner(nameOf: (managerId: unknown) => string) {
  return useKeptWrite({
    ...runnerSaving(useQueryClient()),
    what: ({ seen, change }) => `${seen.name} · ${nameOf(change.managerId)}`,
    nameOf,
    choiceOf: ({ seen }) => `runner ${seen.id}`,
    holdsText: true,
  });
}

export function useDeleteTestRunner(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (id: string) => deleteTestRunner(id, projectId),
    onSuccess: () => invalidateRunnerQueries(client, projectId),
    onError: showApiErrorModal,
  });
}

/** Has everything read again that counts or lists a project's runners. */
export async function invalidateRunnerQueries(client: QueryClient, projectId: string): Promise<void> {
  await Promise.all([
    invalidate(
      client,
      testRunnerKeys.all,
      testPlanKeys.all,
      milestoneKeys.project(projectId),
      milestoneKeys.projectDetails(projectId),
    ),
    client.invalidateQueries({
      queryKey: testCaseKeys.all,
      predicate: ({ queryKey }) => queryKey[2] === projectId && queryKey[3] === 'milestones',
    }),
  ]);
}
