import { type QueryClient, queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { isShownByForm } from '../../errors/changed-meanwhile.ts';
import { showRefusal } from '../../errors/refusal-notice.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { isCancelled } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { MilestoneTestcaseRecord, TestRecordFilter } from '../milestones/milestone-records.ts';
import { projectMemberKeys } from '../projects/project-keys.ts';
import { api } from '../service-calls.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeTestRecord, type TestRecordChange } from './change-test-record.ts';
import { recordWrites, showStoredRecord } from './record-place.ts';
import { isRecordStatusAutoAggregated } from './record-status.ts';

export const deleteMilestoneRecord = (recordId: string, projectId: string) =>
  api.delete(`/milestone-testcase-records/${recordId}`, { projectId });

export const recordPageQuery = (filter: TestRecordFilter) =>
  queryOptions({
    queryKey: testRecordKeys.list(filter),
    queryFn: async () => requireData((await apiService.fetchMilestoneTestcaseRecords(filter)).data),
    enabled: Boolean(filter.testRunnerId || filter.testPlanId || filter.milestoneId || filter.testCaseId),
  });

export const useMilestoneRecords = (filter: TestRecordFilter) => useQuery(recordPageQuery(filter));

/** Stores a change of a record, and shows it wherever the record is listed. */
function recordSaving(client: QueryClient) {
  return {
    mutationFn: (change: TestRecordChange) => changeTestRecord(client, change),
    onSuccess: (record: MilestoneTestcaseRecord) => {
      showStoredRecord(client, record);
      // A slow reading must not hold back the form that has just been saved.
      void invalidate(client, testRecordKeys.lists, testRecordKeys.memos);
    },
    // Somebody else may have changed or removed the record, which the user has to see, or have left the project.
    onError: () => void invalidate(client, testRecordKeys.all, projectMemberKeys.all),
  };
}

type SaveOptions = {
  /** How failures are told; a dialog unless named. */
  errorFeedback?: 'notification';
  /** Called in place of that when a status follows from the steps and can be changed only with a comment. */
  onStepDerivedConflict?: () => void;
};

/** Creates the record of a test case in a runner, or changes it, for a form that keeps what was entered. */
export function useSaveTestRecord({ errorFeedback, onStepDerivedConflict }: SaveOptions = {}) {
  const saving = recordSaving(useQueryClient());
  return useMutation({
    ...saving,
    onError: (error) => {
      if (onStepDerivedConflict && isRecordStatusAutoAggregated(error)) return onStepDerivedConflict();
      saving.onError();
      if (errorFeedback !== 'notification') showApiErrorModal(error);
      else if (!isCancelled(error) && !isShownByForm(error)) showRefusal(error);
    },
  });
}

/** Says who tests a test case of a runner. */
export function useAssignTester(testCaseTitle: string, nameOf: (testerId: unknown) => string) {
  return useKeptWrite({
    ...recordSaving(useQueryClient()),
    what: ({ change }) => `${testCaseTitle} · ${nameOf(change.testerId)}`,
    nameOf,
    choiceOf: ({ place }) => `tester ${recordWrites(place).recordId}`,
    holdsText: true,
  });
}
