import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useRunDevice } from '../panels/use-run-device.ts';
import { useShell } from '../place/use-shell.ts';

const DesktopRunPanelHost = lazyScreen(
  async () => (await import('../../automation/runs/desktop-run-panel-host.tsx')).DesktopRunPanelHost,
);

/** Runs scenarios on this computer's devices, whichever screen asked for it. */
export function RunPanel({ isActive }: { isActive: boolean }) {
  const { state, runs, selectShellTab } = useShell();
  const { device } = useRunDevice();
  const { selectedRun, target } = runs;
  return (
    <DesktopRunPanelHost
      projectId={state.projectId}
      isActive={isActive}
      selectedRun={selectedRun}
      initialTarget={target}
      preferredDeviceKey={target?.deviceKey ?? device?.deviceId}
      onDeviceSelected={runs.preferDevice}
      onOpenScenario={(scenario) => {
        runs.askForScenario(scenario);
        selectShellTab('editor');
      }}
      onBackToTestCase={target && runs.backToTestCase}
      onNewExecution={runs.startAnew}
    />
  );
}
