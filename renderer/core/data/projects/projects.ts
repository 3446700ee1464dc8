import { hashKey, type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { accountDeletionKey, desktopQueryKeys } from '../query-keys.ts';
import { api } from '../service-calls.ts';
import { changeProject } from './change-project.ts';
import { projectDeletionKey, projectKeys, projectMemberKeys } from './project-keys.ts';
import type { ProjectUpdateInput } from './project-records.ts';

export const transferProjectOwnership = (projectId: string, body: { newOwnerUserId: string }) =>
  api.post(`/projects/${projectId}/transfer-ownership`, body);

/** Asks the service to post a test message to the project's webhook. */
export const sendSlackTest = (projectId: string) => api.post(`/projects/${projectId}/slack-test`);

export function useProject(
  projectId: string,
  options: { enabled?: boolean; refetchOnMount?: boolean | 'always' } = {},
) {
  return useQuery({
    queryKey: projectKeys.detail(projectId),
    queryFn: async () => requireData((await apiService.fetchProject(projectId)).data),
    enabled: options.enabled ?? projectId !== '',
    refetchOnMount: options.refetchOnMount,
  });
}

export function useUpdateProject(projectId: string) {
  const client = useQueryClient();
  const refresh = () => invalidate(client, projectKeys.all, desktopQueryKeys.all);
  return useMutation({
    mutationFn: (input: ProjectUpdateInput) => changeProject(client, apiService, projectId, input),
    onSuccess: refresh,
    onError: (error) => {
      showApiErrorModal(error);
      // The project may have been changed elsewhere, which the next attempt has to start from.
      void refresh();
    },
  });
}

export type ProjectDeletion = { id: string; payload: { confirmationTitle: string } };

export function useDeleteProject() {
  const client = useQueryClient();
  return useMutation({
    mutationKey: projectDeletionKey,
    mutationFn: async ({ id, payload }: ProjectDeletion) =>
      (await apiService.deleteProject(id, payload)).data,
    onSuccess: (_reply, { id }) =>
      Promise.all([invalidate(client, accountDeletionKey), refreshOtherProjects(client, id)]),
    onError: (error) => {
      showApiErrorModal(error);
      return invalidate(client, projectKeys.all);
    },
  });
}

/** Tells a deletion made in this window from one that the user has to be told of. */
export function isDeletedHere(client: QueryClient, projectId: string): boolean {
  const deletions = client.getMutationCache().findAll({ mutationKey: projectDeletionKey });
  return deletions.some(
    ({ state: { status, variables } }) =>
      status !== 'error' && (variables as ProjectDeletion).id === projectId,
  );
}

/** The deleted project itself would be missed, and everybody waiting for the deletion kept waiting. */
export function refreshOtherProjects(client: QueryClient, deletedId: string): Promise<void> {
  const deletedKey = hashKey(projectKeys.detail(deletedId));
  return client.invalidateQueries({
    queryKey: projectKeys.all,
    predicate: ({ queryHash }) => queryHash !== deletedKey,
  });
}

export function useTransferProjectOwnership(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (body: { newOwnerUserId: string }) =>
      (await transferProjectOwnership(projectId, body)).data,
    onSuccess: () => invalidate(client, projectKeys.all, projectMemberKeys.list(projectId)),
    onError: showApiErrorModal,
  });
}

export function useSlackTest(projectId: string) {
  return useMutation({
    mutationFn: async () => (await sendSlackTest(projectId)).data,
    onError: showApiErrorModal,
  });
}
