import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import { useProjectAgentConnection } from './use-project-agent-connection.ts';

/** A project, whether this user may run tests in it, and this computer's connection to it if so. */
export function useDesktopProjectAccess(projectId: string) {
  const { project, canWrite, rights } = useProjectPermission(projectId);
  const connection = useProjectAgentConnection(projectId, canWrite);
  return { connection, canWrite, rights, project };
}
