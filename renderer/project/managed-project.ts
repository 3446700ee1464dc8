import { useDesktopProject } from '../core/data/desktop-queries.ts';
import type { DesktopScope } from '../core/data/desktop-scope.ts';

/**
 * A project with what this user may do to it, so that its screens offer nothing that the service would refuse.
 * An owner's rights never wait for the member list.
 */
export function useManagedProject(scope: DesktopScope, projectId: string, enabled: boolean) {
  const { project, members } = useDesktopProject(scope, projectId, enabled);
  const role = members.data?.find((member) => member.userId === scope.userId)?.role;
  const isOwner = project.data?.userId === scope.userId;
  const isAdmin = role === 'ADMIN' && !members.isError;
  const mayManage = project.isSuccess && (isOwner || isAdmin);
  return {
    project,
    members,
    isOwner,
    isActive: project.data?.status === 'ACTIVE',
    mayManage,
    /** Until then nobody should be told that they may not. */
    isRightKnown: project.isSuccess && (isOwner || !members.isPending),
    /** The same right, while it can be used: not offline. */
    canManage: enabled && mayManage,
    /** What keeps the project from being shown, as the state block takes it. */
    readState: {
      loading: enabled && project.isPending,
      error: project.error ?? members.error,
      retry: enabled ? () => void Promise.all([project.refetch(), members.refetch()]) : undefined,
    },
  };
}
