import type { QueryClient } from '@tanstack/react-query';
import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { apiService } from '../api-service.ts';
import { changeRecord, invalidate } from '../cached-views.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { updateRecord } from '../writes/record-writes.ts';
import { projectKeys } from './project-keys.ts';
import { editProjectNavigation } from './project-navigation.ts';
import type { Project, ProjectUpdateInput } from './project-records.ts';

export const changeProject = (
  client: QueryClient,
  projectId: string,
  input: ProjectUpdateInput,
): Promise<Project> =>
  updateRecord(
    client,
    { group: `project ${projectId}` },
    projectId,
    input,
    async (change) => (await apiService.updateProject(projectId, change)).data,
  );

/** Shows a project as it has been stored. Whatever depends on its state or its targets is read again. */
export function settleProject(client: QueryClient, scope: DesktopScope, stored: Project): Promise<void> {
  client.setQueryData(projectKeys.detail(stored.id), stored);
  editProjectNavigation(
    client,
    scope,
    (projects) => projects && changeRecord(projects, stored.id, (listed) => ({ ...listed, ...stored })),
  );
  return invalidate(client, projectKeys.all, desktopQueryKeys.root(scope));
}
