import type { QueryClient } from '@tanstack/react-query';
import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { apiService } from '../api-service.ts';
import { changeRecord, invalidate } from '../cached-views.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { projectKeys } from './project-keys.ts';
import { editProjectNavigation } from './project-navigation.ts';
import type { Project, ProjectFields } from './project-records.ts';

/** What the project's settings send without a version, so that the service compares it with nothing. */
const unguardedFields = ['description', 'status', 'slackWebhookUrl'];

/** Of the webhook's address the service tells only whether there is one. */
const fieldsOf = ({ slackWebhookConfigured, ...project }: Project): Partial<ProjectFields> => ({
  ...project,
  slackWebhookUrl: slackWebhookConfigured ? '…' : null,
});

export function changeProject(
  client: QueryClient,
  { seen, change }: SeenChange<Project, ProjectFields>,
): Promise<Project> {
  const isUnguarded = Object.keys(change).some((field) => unguardedFields.includes(field));
  return changeSeenRecord(client, {
    group: `project ${seen.id}`,
    recordId: seen.id,
    seen: fieldsOf(seen),
    version: seen.updatedAt,
    change,
    unguarded: isUnguarded ? 'api.error.project.versionConflict' : undefined,
    read: async () => (await apiService.fetchProject(seen.id)).data,
    fieldsOf,
    versionOf: ({ updatedAt }) => updatedAt,
    send: async (fields, expectedUpdatedAt) => {
      const body = isUnguarded ? fields : { ...fields, expectedUpdatedAt };
      return (await apiService.updateProject(seen.id, body)).data;
    },
  });
}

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
