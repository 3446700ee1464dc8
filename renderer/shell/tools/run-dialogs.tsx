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
  const { runs } = useShell();
  const { testCase, runner: batch } = runs;
  return (
    <>
      {batch && (
        <RunnerBatchModal key={batch.runner.id} {...batch} onClose={() => runs.chooseRunner(undefined)} />
      )}
      {testCase && (
        <TestCaseRunDevicePicker
          projectId={testCase.projectId}
          onClose={() => runs.chooseDevice(undefined)}
          onRun={runs.runTestCase}
        />
      )}
    </>
  );
}
