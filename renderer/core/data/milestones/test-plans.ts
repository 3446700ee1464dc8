/*
 * Reads, creates, changes and deletes the test plans of a milestone. Reads are cached by milestone
 * and page, or by plan. A change goes through `changeSeenRecord`, which is given the plan as the
 * user saw it, and the reply is put into the cached pages before they are read again. Creating and
 * deleting also refresh the milestone lists. Failures are shown, and the project's members are
 * looked at again in case the right to write is gone.
 */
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
import { changeRecord, editViews, invalidate } from '../cached-views.ts';
import type { Paged } from '../paged.ts';
import { refreshMembersOnForbidden } from '../projects/project-members.ts';
import { api } from '../service-calls.ts';
import type { UpdatedAt } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { milestoneKeys, testPlanKeys } from './milestone-keys.ts';
import type { TestPlan, TestPlanCreateInput } from './milestone-records.ts';

type TestPlanFields = Pick<TestPlan, 'title' | 'description' | 'platform'>;
/**
 * All three fields and the version are required, so a body with only the changed field does not
 * compile.
 */
type TestPlanUpdatePayload = TestPlanFields & { expectedUpdatedAt: UpdatedAt };

export const updateTestPlan = (id: string, projectId: string, body: TestPlanUpdatePayload) =>
  api.patch<TestPlan>(`/test-plans/${id}`, body, { projectId });

export const deleteTestPlan = (id: string, projectId: string) =>
  api.delete(`/test-plans/${id}`, { projectId });

export const testPlanPageQuery = (milestoneId: string, projectId: string, page = 1, size = 20) =>
  queryOptions({
    queryKey: testPlanKeys.list(milestoneId, projectId, page, size),
    queryFn: async () =>
      requireData((await apiService.fetchTestPlans(milestoneId, projectId, page, size)).data),
    enabled: Boolean(milestoneId && projectId),
  });

/** The page stays in sight until the next one has arrived. */
export const useTestPlans = (...list: Parameters<typeof testPlanPageQuery>) =>
  useQuery({ ...testPlanPageQuery(...list), placeholderData: keepPreviousData });

/**
 * Kept apart from the pages: the detail has its own key and has to be refreshed by name after a
 * change.
 */
export const testPlanQuery = (id: string, projectId: string) =>
  queryOptions({
    queryKey: testPlanKeys.detail(id, projectId),
    queryFn: async () => requireData((await apiService.fetchTestPlanById(id, projectId)).data),
    enabled: Boolean(id && projectId),
  });

export const useTestPlan = (id: string, projectId: string) => useQuery(testPlanQuery(id, projectId));

/**
 * A refusal may mean that the plan was changed or its milestone completed meanwhile, or that the user lost the right
 * to write.
 */
function usePlanFailure(showFailure: (error: unknown) => void = showApiErrorModal) {
  const client = useQueryClient();
  // The project comes with the failure and not with the hook, as the mutations know it only from
  // their variables.
  return (error: unknown, projectId: string) => {
    // Three roots, because the lists and the details of milestones do not share one. `void` leaves
    // the refresh running, so the message does not wait for it.
    void invalidate(client, testPlanKeys.all, milestoneKeys.all, milestoneKeys.details);
    void refreshMembersOnForbidden(client, error, projectId);
    showFailure(error);
  };
}

/** `showFailure` is for a form that says itself what went wrong. */
export function useCreateTestPlan(showFailure?: (error: unknown) => void) {
  const client = useQueryClient();
  const handleFailure = usePlanFailure(showFailure);
  return useMutation({
    mutationFn: async (input: TestPlanCreateInput) => (await apiService.createTestPlan(input)).data,
    // A new plan changes lists only, so plans that are open in detail are not read again.
    onSuccess: () => invalidate(client, testPlanKeys.lists, milestoneKeys.all),
    onError: (error, { projectId }) => handleFailure(error, projectId),
  });
}

/** The service wants all fields, whichever of them have changed. */
function changeTestPlan(client: QueryClient, { seen, change }: SeenChange<TestPlan, TestPlanFields>) {
  const { id, projectId } = seen;
  // The plan's id serves as group and as record. `contentOf` is used for the seen plan and for one
  // read again, so that both are compared by the same three fields.
  return changeSeenRecord(client, {
    group: id,
    recordId: id,
    seen: contentOf(seen),
    version: seen.updatedAt,
    change,
    read: async () => requireData((await apiService.fetchTestPlanById(id, projectId)).data),
    fieldsOf: contentOf,
    versionOf: ({ updatedAt }) => updatedAt,
    // When no version is handed in, the one the user saw is sent.
    send: async (fields, expectedUpdatedAt = seen.updatedAt, others = {}) => {
      // The later spread wins: seen, then `others`, then the change itself. With the title `A`
      // seen, `{ title: 'B' }` in `others` and `{ platform: 'IOS' }` as the change, the body has
      // title `B` and platform `IOS`. `contentOf` around it keeps ids and counts out.
      const body = { ...contentOf({ ...seen, ...others, ...fields }), expectedUpdatedAt };
      return requireData((await updateTestPlan(id, projectId, body)).data);
    },
  });
}

/**
 * Decides what counts as content of a plan; a field missing here is neither compared nor sent.
 */
const contentOf = ({ title, description, platform }: TestPlan): TestPlanFields => ({
  title,
  description,
  platform,
});

export function useUpdateTestPlan() {
  const client = useQueryClient();
  const handleFailure = usePlanFailure();
  return useMutation({
    mutationFn: (change: SeenChange<TestPlan, TestPlanFields>) => changeTestPlan(client, change),
    onSuccess: (plan) => {
      // Taken from the reply, which also brings the new `updatedAt` that the next change has to
      // send.
      const { id, milestoneId, projectId } = plan;
      const lists = testPlanKeys.milestoneLists(milestoneId, projectId);
      // The next change sends all fields as they show here, also when the lists can't be read again.
      editViews<Paged<TestPlan>>(client, lists, (page) => ({
        ...page,
        data: changeRecord(page.data, id, () => plan),
      }));
      // Comes after the edit above, so the pages already show the new plan while they are read
      // again.
      return invalidate(client, lists, testPlanKeys.detail(id, projectId));
    },
    // A failure has no reply, so the project is taken from the plan that was seen.
    onError: (error, { seen }) => handleFailure(error, seen.projectId),
  });
}

export function useDeleteTestPlan(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (id: string) => (await deleteTestPlan(id, projectId)).data,
    // The root of all plans, as a deleted one must leave the details as well as the lists.
    onSuccess: () => invalidate(client, testPlanKeys.all, milestoneKeys.all),
    onError: (error) => {
      showApiErrorModal(error);
      // The mutation is given only the plan's id, so the project is that of the hook.
      void refreshMembersOnForbidden(client, error, projectId);
    },
  });
}
