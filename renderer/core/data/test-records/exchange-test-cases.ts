import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import { deleteMilestoneRecord } from './test-records.ts';

export type TestCaseExchange = {
  /** Records whose test cases leave the runner, with all that was recorded about them. */
  removedRecordIds?: readonly string[];
  /** Test cases that come into it. */
  addedTestCaseIds?: readonly string[];
};

/**
 * Takes test cases out of a runner and puts others into it, one after another up to the first that fails. What was
 * done before it stays done, so the records are read again in either case, but only once for all.
 */
export function useExchangeTestCases(projectId: string, testRunnerId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async ({ removedRecordIds = [], addedTestCaseIds = [] }: TestCaseExchange) => {
      for (const recordId of removedRecordIds) await deleteMilestoneRecord(recordId, projectId);
      for (const testCaseId of addedTestCaseIds) {
        const place = { projectId, testRunnerId, testCaseId };
        await apiService.createMilestoneTestcaseRecord({ ...place, status: 'PENDING' });
      }
    },
    onError: showApiErrorModal,
    onSettled: (_done, _error, { removedRecordIds = [] }) => {
      if (removedRecordIds.length > 0) client.removeQueries({ queryKey: testRecordKeys.memos });
      return invalidate(client, testRecordKeys.all);
    },
  });
}
