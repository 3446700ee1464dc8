/*
 * Places the settings page in the window and wires its events to the shell. Unsaved edits are
 * reported as `isSettingsDirty`, and signing out is handed to `leave` instead of being called on
 * the keeper directly.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useSignedIn } from '../../core/session/use-signed-in.ts';
import { useShell } from '../place/use-shell.ts';

const DesktopSettingsPage = lazyScreen(
  async () => (await import('../../desktop/settings/desktop-settings-page.tsx')).DesktopSettingsPage,
);

/** The settings of the application and of the current project. */
export function ApplicationSettings() {
  const { keeper } = useSignedIn();
  const { state, moves, leave, runs, chooseProject } = useShell();
  return (
    <UnsavedWorkScope onChange={(isSettingsDirty) => moves.report({ isSettingsDirty })}>
      <DesktopSettingsPage
        projectId={state.projectId}
        onLogout={() => leave('session', keeper.signOutDesktop)}
        onOpenWorkerRun={runs.openRun}
        onOpenTools={() => moves.report({ areToolsOpen: true })}
        onProjectDeleted={(projectId) => {
          // Only the deletion of the open project drops the choice; with p1 open, deleting p2
          // changes nothing here.
          if (projectId === state.projectId) chooseProject('');
        }}
      />
    </UnsavedWorkScope>
  );
}
