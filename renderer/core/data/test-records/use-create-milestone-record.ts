import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testPlanKeys, testRecordKeys, testRunnerKeys } from '../milestones/milestone-keys.ts';
import { invalidateRunnerQueries } from '../milestones/test-runners.ts';
import { refreshRefusedProject } from '../refresh-refused-project.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';

/** Puts a test case into a runner. Its callers show what fails. */
export function useCreateMilestoneRecord(projectId: string, testRunnerId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const exchanged = [testRecordKeys.all, testCaseKeys.lists(projectId)];
  return useMutation({
    mutationFn: async (testCaseId: string) => {
      const place = { projectId, testRunnerId, testCaseId };
      return requireData((await apiService.createMilestoneTestcaseRecord(place)).data);
    },
    onSuccess: () => {
      // A slow reading must not hold back the form that adds one test case after the other.
      void invalidate(client, ...exchanged);
      void invalidateRunnerQueries(client, projectId);
    },
    onError: (error) =>
      refreshRefusedProject(
        client,
        scope,
        projectId,
        error,
        ...exchanged,
        testRunnerKeys.all,
        testPlanKeys.all,
      ),
  });
}
