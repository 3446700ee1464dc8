import type { UseQueryResult } from '@tanstack/react-query';
import { rightsIn } from '../../../../shared/contracts/project-rights.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../transport/online-status.ts';
import { readingState } from '../reading/reading-state.ts';
import { useProjectMembers } from './project-members.ts';
import { useProject } from './projects.ts';

/**
 * A project and what the signed-in user may do in it, so that its screens offer nothing that the service would
 * refuse. An owner's rights never wait for the member list.
 */
export function useProjectPermission(projectId: string) {
  const isOnline = useOnlineStatus();
  const { userId } = useDesktopScope();
  const project = useProject(projectId);
  const members = useProjectMembers(projectId);

  const needed = project.data?.userId === userId ? [project] : [project, members];
  const isKnown = needed.every(({ isSuccess }) => isSuccess);
  const rights = isKnown ? rightsIn(project.data, members.data ?? [], userId) : undefined;
  const failure = failureOf(project) ?? failureOf(members);
  return {
    project,
    members,
    /** The rights that can be used now: none while offline. */
    ...((isOnline && rights) || rightsIn(undefined, [], userId)),
    /**
     * The rights, also while offline. Undefined until they are known; no screen may say before then that one is
     * missing.
     */
    rights,
    isError: needed.some(({ isError }) => isError),
    isLoading: needed.some(({ isLoading }) => isLoading),
    /** Why the project can't be shown yet, as `WorkspaceStateView` takes it. */
    readState: {
      loading: isOnline && project.isPending && !failure,
      error: failure,
      isRetrying: project.isFetching || members.isFetching,
      retry: isOnline ? () => void Promise.all([project.refetch(), members.refetch()]) : undefined,
    },
  };
}

export type ProjectPermission = ReturnType<typeof useProjectPermission>;

/** Why a reading failed, from the first failed attempt on and also while older data still shows. */
function failureOf(query: UseQueryResult): unknown {
  const reading = readingState(query);
  return 'reason' in reading ? reading.reason : query.error;
}
