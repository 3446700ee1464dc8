/*
 * Decides what the current project's tab shows, from the view and the project access in the shell.
 * The checks build on each other: no project chosen, still loading, no project data, and only then
 * the tab's panel with its parsed route. An error that comes while the project is at hand shows
 * above the panel instead of replacing it.
 */
import { Alert, Center, Loader, Stack, Text } from '@mantine/core';
import type { ReactNode } from 'react';
import { RememberedScreens } from '../../core/controls/focus/remembered-screens.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { CasesPanel } from '../panels/cases-panel.tsx';
import { DashboardPanel } from '../panels/dashboard-panel.tsx';
import { DesignsPanel } from '../panels/designs-panel.tsx';
import { MilestonesPanel } from '../panels/milestones-panel.tsx';
import type { PanelProps } from '../panels/panel-props.ts';
import { ProjectSettingsPanel } from '../panels/project-settings-panel.tsx';
import { SnapshotsPanel } from '../panels/snapshots-panel.tsx';
import { parseDesktopRoute, type WorkspaceTab } from '../place/desktop-route.ts';
import { screenOf } from '../place/screen-of.ts';
import { useShell } from '../place/use-shell.ts';
import { NoProject } from './no-project.tsx';

/**
 * The record type demands an entry for every `WorkspaceTab`, so a new tab doesn't compile until it
 * has a panel.
 */
const panels: Record<WorkspaceTab, (props: PanelProps) => ReactNode> = {
  dashboard: DashboardPanel,
  workspace: DesignsPanel,
  cases: CasesPanel,
  milestones: MilestonesPanel,
  snapshots: SnapshotsPanel,
  settings: ProjectSettingsPanel,
};

/**
 * A tab without an entry, such as the dashboard, shows no notice when its target gives no route.
 */
const noticeClasses: Partial<Record<WorkspaceTab, string>> = {
  workspace: 'vostrel-desktop-workspace__workspace-navigation-pending',
  cases: 'vostrel-desktop-workspace__navigation-pending',
  milestones: 'vostrel-desktop-workspace__milestone-navigation-pending',
  snapshots: 'vostrel-desktop-workspace__snapshot-navigation-pending',
};

/** The screen of the current project's tab. */
export function ProjectPanel() {
  const { t } = useTranslation();
  const { state, access } = useShell();
  const { projectId, view } = state;
  const { tab, target } = view;
  const { isLoading, readState } = access;
  const project = access.project.data;

  if (!projectId) return <NoProject />;
  // A loading state that already carries an error falls through, so the error view takes over from
  // the loader.
  if (isLoading && !readState.error)
    return (
      <Center className="vostrel-desktop-workspace__panel-loading">
        <Stack align="center">
          <Loader className="vostrel-desktop-workspace__panel-loader" aria-label={t('common.loading')} />
          <Text className="vostrel-desktop-workspace__panel-loading-reason" size="sm" c="dimmed">
            {t('projectAccess.loading')}
          </Text>
        </Stack>
      </Center>
    );
  // `centered` comes after the spread, so it wins over a key of that name in `readState`.
  const error = (
    <WorkspaceStateView
      className="vostrel-desktop-workspace__project-error"
      message="projectAccess.loadError.title"
      {...readState}
      centered={!project || isLoading}
    />
  );
  if (!project || isLoading) return error;

  const route = parseDesktopRoute(target, projectId);
  const Panel = panels[tab];
  // Cuts off the query: 'cases/7?sort=name' gives 'cases/7', so a change in the query alone keeps
  // the remembered path. An empty target gives an empty path, and the tab's name stands in for it.
  const [path] = target.split('?');
  return (
    <RememberedScreens key={projectId} path={path || tab}>
      {error}
      {/* Each screen is mounted anew and begins at its top. */}
      <div key={screenOf(state)} className="vostrel-desktop-workspace__project-page">
        <Panel project={project} route={route} />
        {target && !route && noticeClasses[tab] && (
          <Alert className={noticeClasses[tab]} m="md">
            {t('desktopWorkspace.navigationPending')}
          </Alert>
        )}
      </div>
    </RememberedScreens>
  );
}
