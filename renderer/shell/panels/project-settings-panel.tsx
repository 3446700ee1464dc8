/*
 * Connects the project settings page to the shell, which keeps the open menu and hears of unsaved
 * work. The links for pricing and billing are built from the server's URL.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useShell } from '../place/use-shell.ts';
import type { PanelProps } from './panel-props.ts';

const ProjectSettingsPage = lazyScreen(
  async () => (await import('../../project/settings/project-settings-page.tsx')).ProjectSettingsPage,
);

export function ProjectSettingsPanel({ project }: PanelProps) {
  const { scope, state, moves, list, openTab, chooseProject, navigateInWorkspace } = useShell();

  // `/projects` lies outside any single project, so it is handled as a change of project. The list
  // is fetched again first, so that the choice rests on its current content, and its first project
  // is taken.
  async function navigate(path: string): Promise<void> {
    if (path !== '/projects') return navigateInWorkspace(path);
    const { data: projects = [] } = await list.refetch();
    chooseProject(projects[0]?.id ?? '');
  }

  return (
    <UnsavedWorkScope onChange={(isFormDirty) => moves.report({ isFormDirty })}>
      <ProjectSettingsPage
        projectId={project.id}
        menu={state.view.settingsMenu}
        setMenu={(settingsMenu) => moves.select({ settingsMenu })}
        navigate={navigate}
        onBack={() => openTab('workspace')}
        pricingUrl={`${scope.serverUrl}/pricing`}
        webBillingUrl={`${scope.serverUrl}/projects/${project.id}/settings?menu=billing`}
      />
    </UnsavedWorkScope>
  );
}
