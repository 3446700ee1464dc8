import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { desktopApiService } from '../api-service.ts';
import type { Design } from '../designs/design-records.ts';
import type { Milestone } from '../milestones/milestone-records.ts';
import { fetchMilestoneStats } from '../milestones/milestones.ts';
import type { Paged } from '../paged.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { desktopApi } from '../service-calls.ts';

const milestonePageSize = 100;

export async function fetchDesignCount(projectId: string): Promise<number> {
  return (await desktopApi.get<Paged<Design>>('/designs', { projectId, page: 1, size: 1 })).data.total;
}

export async function fetchTestCaseCount(projectId: string): Promise<number> {
  return (await desktopApiService.fetchTestCases(projectId, 1, 1)).data.total;
}

/** Every milestone of the project, whatever its status. */
async function fetchAllMilestones(projectId: string): Promise<Milestone[]> {
  const fetchPage = async (page: number) =>
    (await desktopApiService.fetchMilestones(projectId, page, milestonePageSize)).data;
  const first = await fetchPage(1);
  const milestones = [...first.data];
  for (let page = 2; page <= first.pagination.totalPages; page += 1) {
    milestones.push(...(await fetchPage(page)).data);
  }
  return milestones;
}

function useDashboardQuery<Data>(
  projectId: string,
  name: string[],
  queryFn: () => Promise<Data>,
  enabled: boolean,
) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...desktopQueryKeys.dashboard(scope, projectId), ...name],
    queryFn,
    enabled: enabled && projectId !== '',
  });
}

export function useDashboardCounts(projectId: string, enabled: boolean) {
  return {
    designs: useDashboardQuery(projectId, ['designs'], () => fetchDesignCount(projectId), enabled),
    testCases: useDashboardQuery(projectId, ['testcases'], () => fetchTestCaseCount(projectId), enabled),
    milestones: useDashboardQuery(projectId, ['milestones'], () => fetchAllMilestones(projectId), enabled),
  };
}

export function useDashboardMilestoneStats(projectId: string, milestoneId: string, enabled: boolean) {
  return useDashboardQuery(
    projectId,
    ['milestone-stats', milestoneId],
    async () => (await fetchMilestoneStats(milestoneId, projectId)).data,
    enabled && milestoneId !== '',
  );
}
