import { queryOptions } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../transport/online-status.ts';
import type { Design } from '../designs/design-records.ts';
import { allMilestonesQuery } from '../milestones/milestones.ts';
import type { Paged } from '../paged.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { useDesktopQuery } from '../reading/use-desktop-query.ts';
import { shapes } from '../reply-shapes.ts';
import { desktopApi } from '../service-calls.ts';
import { testCasePageQuery } from '../test-cases/test-case-queries.ts';

/** Null where the service doesn't tell. */
export async function fetchDesignCount(projectId: string): Promise<number | null> {
  const query = { projectId, page: 1, size: 1 };
  const reply = await desktopApi.get<Paged<Design>>('/designs', query, { shape: shapes.titledPage });
  return reply.data.total ?? null;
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
