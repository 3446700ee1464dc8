import { useDesktopProjectAccess } from './use-desktop-project-access.ts';

/** Keeps this computer an agent of the project while it is selected. Shows nothing. */
export function ProjectAgentConnector({ projectId }: { projectId: string }) {
  useDesktopProjectAccess(projectId);
  return null;
}
