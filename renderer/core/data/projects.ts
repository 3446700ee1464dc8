import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../errors/show-api-error-modal.tsx';
import { requireData } from '../transport/require-data.ts';
import { apiService } from './api-service.ts';
import { invalidate } from './cached-views.ts';
import type { ProjectUpdateInput } from './project-records.ts';
import { accountDeletionKey, desktopQueryKeys, projectKeys, projectMemberKeys } from './query-keys.ts';
import { api } from './service-calls.ts';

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
  return useMutation({
    mutationFn: async (change: ProjectUpdateInput) =>
      (await apiService.updateProject(projectId, change)).data,
    onSuccess: () => invalidate(client, projectKeys.all, desktopQueryKeys.all),
    onError: showApiErrorModal,
  });
}

export function useDeleteProject() {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async ({ id, payload }: { id: string; payload: { confirmationTitle: string } }) =>
      (await apiService.deleteProject(id, payload)).data,
    onSuccess: () => invalidate(client, accountDeletionKey),
    onError: showApiErrorModal,
    onSettled: () => invalidate(client, projectKeys.all),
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
