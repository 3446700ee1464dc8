import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { desktopApiService } from '../api-service.ts';
import { desktopQueryKeys } from '../query-keys.ts';

/** A runner's records of one test case. */
export function useCaseRecords(
  projectId: string,
  testRunnerId: string,
  testCaseId: string,
  page: number,
  enabled: boolean,
) {
  const scope = useDesktopScope();
  const key = [...desktopQueryKeys.project(scope, projectId), 'execution-runner-target', 'records'];
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...key, testRunnerId, testCaseId, page],
    queryFn: async () => {
      const filter = { projectId, testRunnerId, testCaseId, page, size: 20 };
      return (await desktopApiService.fetchMilestoneTestcaseRecords(filter)).data;
    },
    enabled: enabled && testRunnerId !== '' && testCaseId !== '',
  });
}
