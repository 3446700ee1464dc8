import type { RunPart } from '../../automation/runner-batch/use-missing-parts.ts';
import { lazyDialog } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';

const RunnerBatchModal = lazyDialog(
  async () => (await import('../../automation/runner-batch/runner-batch-modal.tsx')).RunnerBatchModal,
);
const TestCaseRunDevicePicker = lazyDialog(
  async () =>
    (await import('../../automation/runner-batch/test-case-run-device-picker.tsx')).TestCaseRunDevicePicker,
);

/** Asks for what is still missing to run a test case or a whole runner. */
export function RunDialogs() {
  const { runs, moves, leave, openTab, selectShellTab } = useShell();
  const { testCase, runner: batch } = runs;
  const openTargets = () =>
    moves.move({ shellTab: 'workspace', view: { tab: 'settings', target: '', settingsMenu: 'general' } });
  const openMissing = (part: RunPart) => {
    runs.chooseDevice(undefined);
    if (part === 'scenario') runs.askForScenario(testCase);
    if (part === 'target') leave('form', openTargets);
    else if (part === 'runner') openTab('milestones');
    else selectShellTab(part === 'app' ? 'inspector' : 'editor');
  };
  return (
    <>
      {batch && (
        <RunnerBatchModal
          key={batch.runner.id}
          {...batch}
          onOpenRun={(runId) => {
            runs.chooseRunner(undefined);
            runs.openRun({ projectId: batch.projectId, runId });
          }}
          onClose={() => runs.chooseRunner(undefined)}
        />
      )}
      {testCase && (
        <TestCaseRunDevicePicker
          {...testCase}
          onOpenMissing={openMissing}
          onClose={() => runs.chooseDevice(undefined)}
          onRun={runs.runTestCase}
        />
      )}
    </>
  );
}
