import { useManagedProject } from '../../../core/data/projects/use-managed-project.ts';
import { useProjectAgentConnection } from './use-project-agent-connection.ts';

/** A project, whether this user may run tests in it, and this computer's connection to it if so. */
export function useDesktopProjectAccess(projectId: string, enabled: boolean) {
  const { project, canWrite, isRightKnown } = useManagedProject(projectId, enabled);
  const connection = useProjectAgentConnection(projectId, canWrite);
  return { connection, canWrite, isRightKnown, project };
}
