import { isAxiosError } from 'axios';
import { useDesktopProject } from '../../data/desktop-queries.ts';
import type { DesktopScope } from '../../data/desktop-scope.ts';
import { PROJECT_MANAGE_ROLES, PROJECT_WRITE_ROLES } from '../../data/project-permission.ts';

/** The current project's record and what the user may do in it. */
export function useProjectAccess(scope: DesktopScope, projectId: string, isOnline: boolean) {
  const { project, members } = useDesktopProject(scope, projectId, isOnline);
  const error = project.error ?? members.error;
  const isOwner = project.data?.userId === scope.userId;
  const role = isOwner ? 'OWNER' : members.data?.find(({ userId }) => userId === scope.userId)?.role;
  const isKnown = isOnline && project.isSuccess && (role === 'OWNER' || !members.isError);

  return {
    project: project.data,
    error,
    /** There is nothing to show; after a failed refresh the last state still is. */
    hasFailed: project.isError && !project.data,
    /** The project is gone, or no longer open to this user. */
    isRefused: isAxiosError(project.error) && [403, 404].includes(project.error.response?.status ?? 0),
    /** Until the role is known, as screens would otherwise open read-only and change at once. */
    isLoading: project.isLoading || (!isOwner && members.isLoading),
    canWrite: isKnown && PROJECT_WRITE_ROLES.has(role) && project.data?.status === 'ACTIVE',
    canManage: isKnown && PROJECT_MANAGE_ROLES.has(role),
    retry: () => {
      void project.refetch();
      void members.refetch();
    },
  };
}

export type ProjectAccess = ReturnType<typeof useProjectAccess>;
