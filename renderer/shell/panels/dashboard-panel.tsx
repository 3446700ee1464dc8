/*
 * Connects the project's dashboard to the shell. Its `navigate` is `openTab`, so it switches tabs
 * instead of following paths, while a milestone is opened by its full path.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';
import type { PanelProps } from './panel-props.ts';

const ProjectDashboard = lazyScreen(
  async () => (await import('../../desktop/dashboard/project-dashboard.tsx')).ProjectDashboard,
);

export function DashboardPanel({ project }: PanelProps) {
  const { access, openTab, navigateInWorkspace } = useShell();
  return (
    <ProjectDashboard
      project={project}
      canManage={access.canManage}
      navigate={openTab}
      onOpenMilestone={(id) => navigateInWorkspace(`/projects/${project.id}/milestones/${id}`)}
    />
  );
}
