import type { UseQueryResult } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useDesktopProject } from '../desktop-queries.ts';
import { readingState } from '../reading/reading-state.ts';
import { PROJECT_MANAGE_ROLES, PROJECT_WRITE_ROLES, resolveProjectRole } from './project-permission.ts';

/**
 * A project with what this user may do to it, so that its screens offer nothing that the service would refuse.
 * An owner's rights never wait for the member list.
 */
export function useManagedProject(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const { project, members } = useDesktopProject(projectId, enabled);
  const isOwner = project.data?.userId === scope.userId;
  const knownMembers = members.isError ? undefined : members.data;
  const memberRole = knownMembers?.find(({ userId }) => userId === scope.userId)?.role;
  const role = resolveProjectRole(project.data?.userId, scope.userId, memberRole);
  const reason = failureOf(project) ?? failureOf(members);
  const isActive = project.data?.status === 'ACTIVE';
  const mayManage = project.isSuccess && PROJECT_MANAGE_ROLES.has(role);
  const mayWrite = project.isSuccess && isActive && PROJECT_WRITE_ROLES.has(role);
  return {
    project,
    members,
    isOwner,
    isActive,
    mayManage,
    mayWrite,
    /** Until then nobody should be told that they may not. */
    isRightKnown: project.isSuccess && (isOwner || !members.isPending),
    /** The same rights, while they can be used: not offline. */
    canManage: enabled && mayManage,
    canWrite: enabled && mayWrite,
    /** What keeps the project from being shown, as the state block takes it. */
    readState: {
      loading: enabled && project.isPending && !reason,
      error: reason,
      isRetrying: project.isFetching || members.isFetching,
      retry: enabled ? () => void Promise.all([project.refetch(), members.refetch()]) : undefined,
    },
  };
}

/** Known from the first failed attempt on, and after a later one while older data still shows. */
function failureOf(query: UseQueryResult): unknown {
  const reading = readingState(query);
  return 'reason' in reading ? reading.reason : query.error;
}
