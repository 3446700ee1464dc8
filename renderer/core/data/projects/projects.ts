import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { accountDeletionKey, desktopQueryKeys } from '../query-keys.ts';
import { api } from '../service-calls.ts';
import type { SeenChange } from '../writes/change-seen-record.ts';
import { changeProject, settleProject } from './change-project.ts';
import { projectDeletionKey, projectKeys, projectRightsKeys } from './project-keys.ts';
import { editProjectNavigation } from './project-navigation.ts';
import { PROJECT_QUERY_OPTIONS } from './project-query-options.ts';
import type { Project, ProjectCreateInput, ProjectFields } from './project-records.ts';

export const transferProjectOwnership = (projectId: string, body: { newOwnerUserId: string }) =>
  api.post(`/projects/${projectId}/transfer-ownership`, body);

/** Asks the service to post a test message to the project's webhook. */
export const sendSlackTest = (projectId: string) => api.post(`/projects/${projectId}/slack-test`);

export function useProject(projectId: string) {
  return useQuery({
    ...PROJECT_QUERY_OPTIONS,
    queryKey: projectKeys.detail(projectId),
    queryFn: async () => requireData((await apiService.fetchProject(projectId)).data),
    enabled: projectId !== '',
  });
}

/** The caller has to show a failure. */
export function useCreateProject() {
  const scope = useDesktopScope();
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (input: ProjectCreateInput) => (await apiService.createProject(input)).data,
    onSuccess: (created) => {
      editProjectNavigation(client, scope, (projects = []) =>
        projects.some((project) => project.id === created.id) ? projects : [created, ...projects],
      );
      client.setQueryData(projectKeys.detail(created.id), created);
      void invalidate(client, desktopQueryKeys.projectNavigation(scope));
    },
  });
}

export function useUpdateProject() {
  const scope = useDesktopScope();
  const client = useQueryClient();
  return useMutation({
    mutationFn: (change: SeenChange<Project, ProjectFields>) => changeProject(client, change),
    onSuccess: (stored) => settleProject(client, scope, stored),
    onError: (error) => {
      showApiErrorModal(error);
      // The project may have been changed elsewhere, which the user has to see.
      return invalidate(client, projectKeys.all, desktopQueryKeys.root(scope));
    },
  });
}

export type ProjectDeletion = { id: string; payload: { confirmationTitle: string } };

export function useDeleteProject() {
  const scope = useDesktopScope();
  const client = useQueryClient();
  return useMutation({
    mutationKey: projectDeletionKey,
    mutationFn: async ({ id, payload }: ProjectDeletion) =>
      (await apiService.deleteProject(id, payload)).data,
    onSuccess: (_reply, { id }) => {
      editProjectNavigation(client, scope, (projects = []) =>
        projects.filter((project) => project.id !== id),
      );
      // Its screens would ask for it again and fail.
      for (const queryKey of [desktopQueryKeys.project(scope, id), ...projectRightsKeys(id)]) {
        client.removeQueries({ queryKey });
      }
      return invalidate(client, accountDeletionKey, desktopQueryKeys.projectNavigation(scope));
    },
    onError: (error, { id }) => {
      showApiErrorModal(error);
      return invalidate(client, projectKeys.detail(id));
    },
  });
}

/** Whether the project was deleted in this window. The user has to be told of any other deletion. */
export function isDeletedHere(client: QueryClient, projectId: string): boolean {
  const deletions = client.getMutationCache().findAll({ mutationKey: projectDeletionKey });
  return deletions.some(
    ({ state: { status, variables } }) =>
      status !== 'error' && (variables as ProjectDeletion).id === projectId,
  );
}

export function useTransferProjectOwnership(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (body: { newOwnerUserId: string }) =>
      (await transferProjectOwnership(projectId, body)).data,
    onError: showApiErrorModal,
    onSettled: () => invalidate(client, ...projectRightsKeys(projectId)),
  });
}

export function useSlackTest(projectId: string) {
  return useMutation({
    mutationFn: async () => (await sendSlackTest(projectId)).data,
    onError: showApiErrorModal,
  });
}
