import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useApplicationFacts } from '../computer/use-application-facts.ts';
import { useConnectionCheck } from '../computer/use-connection-check.ts';
import { useDevices } from '../computer/use-devices.ts';
import { useDiagnostics } from '../computer/use-diagnostics.ts';
import { useUpdateCheck } from '../computer/use-update-check.ts';
import { lazyScreen } from '../lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';
import { useSignedIn } from '../use-signed-in.ts';

const DesktopSettingsPage = lazyScreen(
  async () => (await import('../../desktop/settings/desktop-settings-page.tsx')).DesktopSettingsPage,
);

/** The settings of the application and of the current project. */
export function ApplicationSettings() {
  const { session, keeper } = useSignedIn();
  const { scope, isOnline, state, moves, leave, runs, chooseProject } = useShell();
  const { devices, hasFailed, refresh } = useDevices();
  const { diagnostics, refresh: refreshDiagnostics } = useDiagnostics();
  return (
    <UnsavedWorkScope onChange={(isSettingsDirty) => moves.report({ isSettingsDirty })}>
      <DesktopSettingsPage
        {...useApplicationFacts()}
        {...useUpdateCheck()}
        {...useConnectionCheck()}
        projectId={state.projectId}
        userSession={session}
        serverUrl={scope.serverUrl}
        isOnline={isOnline}
        devices={devices}
        deviceRefreshFailed={hasFailed}
        inventoryErrors={diagnostics?.inventoryErrors}
        onRefreshDevices={() => {
          refresh();
          refreshDiagnostics();
        }}
        onLogout={() => leave('project', keeper.signOutDesktop)}
        onCleanLocalData={keeper.cleanDesktopLocalData}
        onOpenWorkerRun={runs.openWorkerRun}
        onOpenTools={() => moves.report({ areToolsOpen: true })}
        onProjectDeleted={(projectId) => {
          if (projectId === state.projectId) chooseProject('');
        }}
      />
    </UnsavedWorkScope>
  );
}
