import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testPlanKeys, testRecordKeys, testRunnerKeys } from '../milestones/milestone-keys.ts';
import { invalidateRunnerQueries } from '../milestones/test-runners.ts';
import { refreshRefusedProject } from '../refresh-refused-project.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import { showExchange } from './show-exchange.ts';

/** Puts a test case into a runner. Its callers show what fails. */
export function useCreateMilestoneRecord(projectId: string, testRunnerId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (testCaseId: string) => {
      const place = { projectId, testRunnerId, testCaseId };
      return requireData((await apiService.createMilestoneTestcaseRecord(place)).data);
    },
    onSuccess: (record) => {
      // A slow reading must not hold back the form that adds one test case after the other.
      void showExchange(client, record, { removedIds: new Set(), added: [record] });
      void invalidate(client, testRecordKeys.lists, testCaseKeys.lists(projectId));
      void invalidateRunnerQueries(client, projectId);
    },
    onError: (error) =>
      refreshRefusedProject(
        client,
        scope,
        projectId,
        error,
        testRecordKeys.all,
        testCaseKeys.lists(projectId),
        testRunnerKeys.all,
        testPlanKeys.all,
      ),
  });
}
