import type { RunnerBatchModal } from '../../automation/runner-batch/runner-batch-modal.tsx';
import type { TestCaseRunDevicePicker } from '../../automation/runner-batch/test-case-run-device-picker.tsx';
import { type LazyPart, useLazyPart } from '../../core/controls/lazy-part.ts';
import { useDevices } from '../computer/use-devices.ts';
import { useShell } from '../place/use-shell.ts';

const runnerBatch: LazyPart<typeof RunnerBatchModal> = {
  load: async () => (await import('../../automation/runner-batch/runner-batch-modal.tsx')).RunnerBatchModal,
};
const devicePicker: LazyPart<typeof TestCaseRunDevicePicker> = {
  load: async () =>
    (await import('../../automation/runner-batch/test-case-run-device-picker.tsx')).TestCaseRunDevicePicker,
};

/** A phone that is plugged in while a dialog waits for one has to show up there. */
const whileOpen = { refetchInterval: 5000 };

/** Asks for what a run of a test case, or of a whole runner, still lacks. */
export function RunDialogs() {
  const { scope, isOnline, runs } = useShell();
  const { testCase, runner: batch } = runs;
  const { devices } = useDevices(testCase || batch ? whileOpen : { enabled: false });
  const RunnerBatchModal = useLazyPart(runnerBatch);
  const TestCaseRunDevicePicker = useLazyPart(devicePicker);
  const computer = { scope, devices, enabled: isOnline };
  return (
    <>
      {batch && RunnerBatchModal && (
        <RunnerBatchModal
          key={batch.runner.id}
          {...computer}
          {...batch}
          onClose={() => runs.chooseRunner(undefined)}
        />
      )}
      {testCase && TestCaseRunDevicePicker && (
        <TestCaseRunDevicePicker
          {...computer}
          projectId={testCase.projectId}
          onClose={() => runs.chooseDevice(undefined)}
          onRun={runs.runTestCase}
        />
      )}
    </>
  );
}
