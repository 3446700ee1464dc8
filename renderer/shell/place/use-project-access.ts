import { isAxiosError } from 'axios';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

/** The current project's record and what the user may do in it. */
export function useProjectAccess(projectId: string) {
  const isOnline = useOnlineStatus();
  const managed = useManagedProject(projectId, isOnline);
  const { project, members, isOwner, canWrite, canManage } = managed;

  return {
    project: project.data,
    error: managed.readState.error,
    isRetrying: managed.readState.isRetrying,
    /** There is nothing to show; after a failed refresh the last state still is. */
    hasFailed: project.isError && !project.data,
    /** The project is gone, or no longer open to this user. */
    isRefused: isAxiosError(project.error) && [403, 404].includes(project.error.response?.status ?? 0),
    /** Until the role is known, as screens would otherwise open read-only and change at once. */
    isLoading: project.isLoading || (!isOwner && members.isLoading),
    canWrite,
    canManage,
    retry: () => {
      void project.refetch();
      void members.refetch();
    },
  };
}

export type ProjectAccess = ReturnType<typeof useProjectAccess>;
