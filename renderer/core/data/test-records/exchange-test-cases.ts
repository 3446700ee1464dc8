import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { MilestoneTestcaseRecord } from '../milestones/milestone-records.ts';
import { showExchange } from './show-exchange.ts';
import { deleteMilestoneRecord } from './test-records.ts';

export type TestCaseExchange = {
  /** Records whose test cases leave the runner, with all that was recorded about them. */
  removedRecordIds?: readonly string[];
  /** Test cases that come into it. */
  addedTestCaseIds?: readonly string[];
};

/**
 * Takes test cases out of a runner and puts others into it, one after another up to the first that fails. What was
 * done before it stays done, and shows at once.
 */
export function useExchangeTestCases(projectId: string, testRunnerId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async ({ removedRecordIds = [], addedTestCaseIds = [] }: TestCaseExchange) => {
      const removedIds = new Set<string>();
      const added: MilestoneTestcaseRecord[] = [];
      try {
        for (const recordId of removedRecordIds) {
          await deleteMilestoneRecord(recordId, projectId);
          removedIds.add(recordId);
        }
        for (const testCaseId of addedTestCaseIds) {
          const record = { projectId, testRunnerId, testCaseId, status: 'PENDING' } as const;
          added.push(requireData((await apiService.createMilestoneTestcaseRecord(record)).data));
        }
      } finally {
        await showExchange(client, { projectId, testRunnerId }, { removedIds, added });
      }
    },
    onSuccess: () => void invalidate(client, testRecordKeys.lists),
    onError: (error) => {
      showApiErrorModal(error);
      // Somebody else may have changed the runner, which the user has to see.
      void invalidate(client, testRecordKeys.all);
    },
    onSettled: (_done, _error, { removedRecordIds = [] }) => {
      if (removedRecordIds.length > 0) client.removeQueries({ queryKey: testRecordKeys.memos });
    },
  });
}
