import { queryOptions } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../transport/online-status.ts';
import type { Design } from '../designs/design-records.ts';
import { allMilestonesQuery } from '../milestones/milestones.ts';
import type { Paged } from '../paged.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { useDesktopQuery } from '../reading/use-desktop-query.ts';
import { desktopApi } from '../service-calls.ts';
import { testCasePageQuery } from '../test-cases/test-case-queries.ts';

export async function fetchDesignCount(projectId: string): Promise<number> {
  return (await desktopApi.get<Paged<Design>>('/designs', { projectId, page: 1, size: 1 })).data.total;
}

/** What a project holds. The test cases are read as a page of one, for its `total`. */
export function useDashboardCounts(projectId: string) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const designCount = queryOptions({
    queryKey: [...desktopQueryKeys.dashboard(scope, projectId), 'designs'],
    queryFn: () => fetchDesignCount(projectId),
    enabled: projectId !== '',
  });
  return {
    designs: useDesktopQuery(designCount, isOnline),
    testCases: useDesktopQuery(testCasePageQuery({ projectId, page: 1, size: 1 }), isOnline),
    milestones: useDesktopQuery(allMilestonesQuery(projectId), isOnline),
  };
}
