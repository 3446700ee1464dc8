import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { isAxiosError } from 'axios';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { TestRecordFilter, TestRecordInput } from '../milestones/milestone-records.ts';
import { api } from '../service-calls.ts';
import { updateRecord } from '../writes/record-writes.ts';
import { findRecord, recordWrites, showStoredRecord } from './record-place.ts';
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

type SaveOptions = {
  /** How failures are told; a dialog unless named. */
  errorFeedback?: 'notification';
  /** Called in place of that when a status follows from the steps and can be changed only with a comment. */
  onStepDerivedConflict?: () => void;
};

/** Creates the record of a test case in a runner, or changes it. A status that isn't named stays as it is. */
export function useSaveTestRecord({ errorFeedback, onStepDerivedConflict }: SaveOptions = {}) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (input: TestRecordInput) => {
      const { group, recordId } = recordWrites(input);
      return updateRecord(client, { group, recordId }, recordId, input, async (body) => {
        // Steps that were judged just before may have changed it.
        const status = body.status ?? findRecord(client, input)?.status ?? 'PENDING';
        return requireData((await apiService.createMilestoneTestcaseRecord({ ...body, status })).data);
      });
    },
    onSuccess: (record) => {
      showStoredRecord(client, record);
      // A slow reading must not hold back the form that has just been saved.
      void invalidate(client, testRecordKeys.all, testRecordKeys.memos);
    },
    onError: (error) => {
      if (onStepDerivedConflict && isRecordStatusAutoAggregated(error)) return onStepDerivedConflict();
      // Somebody else has changed the record, which the next attempt has to start from.
      if (isAxiosError(error) && error.response?.status === 409) void invalidate(client, testRecordKeys.all);
      if (errorFeedback === 'notification') notifyApiError(error);
      else showApiErrorModal(error);
    },
  });
}
