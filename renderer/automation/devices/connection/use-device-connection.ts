import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { useDesktopProjectAccess } from './use-desktop-project-access.ts';

/** The state of this computer's connection to the project, as the connection panel shows it. */
export function useDeviceConnection(projectId: string) {
  const isOnline = useOnlineStatus();
  const { connection, canWrite, rights, project } = useDesktopProjectAccess(projectId);
  const agent = connection.data;
  const isReady = agent?.status === 'registered' && agent.projectIds.includes(projectId);
  const isFull = agent?.status === 'error' && agent.error === 'PROJECT_LIMIT';
  return {
    isReady,
    // An existing connection is renewed every now and then, which needs no sign of waiting.
    isPreparing:
      isOnline && projectId !== '' && (project.isLoading || (canWrite && connection.isFetching && !isReady)),
    isReadOnly: isOnline && rights?.canWrite === false,
    /** The computer serves as many projects as it may, and can't leave them now. */
    isFull,
    hasFailed: connection.isError || project.isError || (agent?.status === 'error' && !isFull),
    renew: () => {
      if (canWrite) void connection.refetch();
    },
  };
}
