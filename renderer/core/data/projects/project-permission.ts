import type { UseQueryResult } from '@tanstack/react-query';
import { rightsIn } from '../../../../shared/contracts/project-rights.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../transport/online-status.ts';
import { statusOf } from '../../transport/request-failure.ts';
import { readingState } from '../reading/reading-state.ts';
import { useProjectMembers } from './project-members.ts';
import { useProject } from './projects.ts';

/**
 * A project and what the signed-in user may do in it, so that its screens offer nothing that the service would
 * refuse. An owner's rights never wait for the member list. A right that was known stands until a reading says
 * otherwise: neither a lost connection nor a failing service takes a form away from whoever types in it.
 */
export function useProjectPermission(projectId: string) {
  const isOnline = useOnlineStatus();
  const { userId } = useDesktopScope();
  const project = useProject(projectId);
  const members = useProjectMembers(projectId);

  const needed = project.data?.userId === userId ? [project] : [project, members];
  const isKnown = needed.every(({ data }) => data !== undefined);
  const isRefused = needed.some(({ error }) => isRefusal(error));
  const noRights = rightsIn(undefined, [], userId);
  const knownRights = isKnown ? rightsIn(project.data, members.data ?? [], userId) : undefined;
  const rights = isRefused ? noRights : knownRights;
  const failure = failureOf(project) ?? failureOf(members);
  return {
    project,
    members,
    ...(rights ?? noRights),
    /** The same, but undefined until they are known: no screen may say before then that one is missing. */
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

/** Whether the service itself says that the user has no access, or that the project is gone. */
function isRefusal(error: unknown): boolean {
  const status = statusOf(error);
  return status === 403 || status === 404;
}

/** Why a reading failed, from the first failed attempt on and also while older data still shows. */
function failureOf(query: UseQueryResult): unknown {
  const reading = readingState(query);
  return 'reason' in reading ? reading.reason : query.error;
}
