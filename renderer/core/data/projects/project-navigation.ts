import { type QueryClient, useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { desktopApiService as service } from '../api-service.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import type { Project } from './project-records.ts';

const pageSize = 20;
const pollIntervalMs = 5000;

/** Every project of the user, in the service's order. */
export function useDesktopProjects(enabled: boolean, refetchInterval?: number) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: desktopQueryKeys.projectNavigation(scope),
    queryFn: fetchAllProjects,
    enabled,
    refetchInterval,
  });
}

/** The same list for the project rail, read again every few seconds so that the changes of others appear. */
export const useDesktopProjectNavigation = (enabled: boolean) => useDesktopProjects(enabled, pollIntervalMs);

async function fetchAllProjects(): Promise<Project[]> {
  const fetchPage = async (page: number) =>
    (await service.fetchProjects({ page, size: pageSize, search: '' })).data;
  const first = await fetchPage(1);
  const projects = new Map(first.data.map((project) => [project.id, project]));
  for (let page = 2; page <= first.pagination.totalPages; page += 1) {
    for (const project of (await fetchPage(page)).data) {
      // A project that was created between two page reads moves the others on and shows up twice.
      if (!projects.has(project.id)) projects.set(project.id, project);
    }
  }
  return [...projects.values()];
}

/** Shows a change of projects in the rail before the next poll brings it. */
export function editProjectNavigation(
  client: QueryClient,
  scope: DesktopScope,
  edit: (projects: Project[] | undefined) => Project[] | undefined,
): void {
  client.setQueryData<Project[]>(desktopQueryKeys.projectNavigation(scope), edit);
}
