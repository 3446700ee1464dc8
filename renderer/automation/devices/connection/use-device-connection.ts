import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { useDesktopProjectAccess } from './use-desktop-project-access.ts';

/** How far this computer is with serving the project, in the words of the connection panel. */
export function useDeviceConnection(projectId: string) {
  const isOnline = useOnlineStatus();
  const { connection, canWrite, rights, project } = useDesktopProjectAccess(projectId);
  const agent = connection.data;
  const isReady = agent?.status === 'registered' && agent.projectIds.includes(projectId);
  return {
    isReady,
    // A connection that stands is renewed now and then, which is nothing to wait for.
    isPreparing:
      isOnline && projectId !== '' && (project.isLoading || (canWrite && connection.isFetching && !isReady)),
    isReadOnly: isOnline && rights?.canWrite === false,
    hasFailed: connection.isError || project.isError || agent?.status === 'error',
    renew: () => {
      if (canWrite) void connection.refetch();
    },
  };
}
