import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { ProjectRole } from '../../../../shared/contracts/project-rights.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { statusOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import { projectMemberKeys, projectRightsKeys } from './project-keys.ts';
import { PROJECT_QUERY_OPTIONS } from './project-query-options.ts';
import type { ProjectMember } from './project-records.ts';

export const addProjectMember = (projectId: string, body: { email: string; role: ProjectRole }) =>
  api.post<ProjectMember>(`/projects/${projectId}/members`, body);

export const updateProjectMember = (projectId: string, memberId: string, body: { role: ProjectRole }) =>
  api.patch<ProjectMember>(`/projects/${projectId}/members/${memberId}`, body);

export const removeProjectMember = (projectId: string, memberId: string) =>
  api.delete(`/projects/${projectId}/members/${memberId}`);

export function useProjectMembers(projectId: string) {
  return useQuery({
    ...PROJECT_QUERY_OPTIONS,
    queryKey: projectMemberKeys.list(projectId),
    queryFn: async () => (await apiService.fetchProjectMembers(projectId)).data ?? [],
    enabled: projectId !== '',
  });
}

/** Whether somebody has left the project since: the service refuses requests that still name them. */
export function hasLeft(client: QueryClient, projectId: string, userId: string | null): boolean {
  const members = client.getQueryData<ProjectMember[]>(projectMemberKeys.list(projectId));
  return Boolean(userId && members?.length) && !members?.some((member) => member.userId === userId);
}

function useMemberMutation<Variables, Result>(
  projectId: string,
  mutationFn: (variables: Variables) => Promise<Result>,
  onError: (error: Error) => void = showApiErrorModal,
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn,
    onError,
    // Also after a refusal, which may mean that somebody else has changed the members.
    onSettled: () => invalidate(client, projectMemberKeys.list(projectId)),
  });
}

async function findMember(projectId: string, { email, role }: { email: string; role: ProjectRole }) {
  const { data: members } = await apiService.fetchProjectMembers(projectId);
  return members?.find(
    (member) => member.role === role && member.user.email.toLowerCase() === email.toLowerCase(),
  );
}

/**
 * Whoever is a member already, with that role, counts as added: the answer to an earlier request may have been lost.
 * The caller has to show a failure.
 */
export function useAddProjectMember(projectId: string) {
  return useMemberMutation(
    projectId,
    async (body: { email: string; role: ProjectRole }) => {
      try {
        return (await addProjectMember(projectId, body)).data;
      } catch (error) {
        const isKnown = statusOf(error) === 409;
        const member = isKnown && (await findMember(projectId, body));
        if (!member) throw error;
        return member;
      }
    },
    () => {},
  );
}

export function useUpdateProjectMember(projectId: string) {
  return useMemberMutation(
    projectId,
    async ({ memberId, request }: { memberId: string; request: { role: ProjectRole } }) =>
      requireData((await updateProjectMember(projectId, memberId, request)).data),
  );
}

export function useRemoveProjectMember(projectId: string) {
  return useMemberMutation(
    projectId,
    async (memberId: string) => (await removeProjectMember(projectId, memberId)).data,
  );
}

/** A refused write may mean a lost role or an archived project: reading both again shows it at once. */
export async function refreshMembersOnForbidden(
  client: QueryClient,
  error: unknown,
  projectId: string,
): Promise<void> {
  if (statusOf(error) === 403) {
    await invalidate(client, ...projectRightsKeys(projectId));
  }
}
