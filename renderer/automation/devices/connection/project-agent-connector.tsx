import { useDesktopProjectAccess } from './use-desktop-project-access.ts';

type Props = { projectId: string; enabled: boolean };

/** Keeps this computer an agent of the project while it is selected. Shows nothing. */
export function ProjectAgentConnector({ projectId, enabled }: Props) {
  useDesktopProjectAccess(projectId, enabled);
  return null;
}
