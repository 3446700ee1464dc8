import type { DesktopScope } from '../../../core/transport/desktop-scope.ts';
import { useDesktopProjectAccess } from './use-desktop-project-access.ts';

type Props = { scope: DesktopScope; projectId: string; enabled: boolean };

/** Keeps this computer an agent of the project while it is selected. Shows nothing. */
export function ProjectAgentConnector({ scope, projectId, enabled }: Props) {
  useDesktopProjectAccess(scope, projectId, enabled);
  return null;
}
