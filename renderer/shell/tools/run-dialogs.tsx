import type { RunnerBatchModal } from '../../automation/runner-batch/runner-batch-modal.tsx';
import type { TestCaseRunDevicePicker } from '../../automation/runner-batch/test-case-run-device-picker.tsx';
import { type LazyPart, useLazyPart } from '../../core/controls/lazy-part.ts';
import { useShell } from '../place/use-shell.ts';

const runnerBatch: LazyPart<typeof RunnerBatchModal> = {
  load: async () => (await import('../../automation/runner-batch/runner-batch-modal.tsx')).RunnerBatchModal,
};
const devicePicker: LazyPart<typeof TestCaseRunDevicePicker> = {
  load: async () =>
    (await import('../../automation/runner-batch/test-case-run-device-picker.tsx')).TestCaseRunDevicePicker,
};

/** Asks for what a run of a test case, or of a whole runner, still lacks. */
export function RunDialogs() {
  const { isOnline, runs } = useShell();
  const { testCase, runner: batch } = runs;
  const RunnerBatchModal = useLazyPart(runnerBatch);
  const TestCaseRunDevicePicker = useLazyPart(devicePicker);
  return (
    <>
      {batch && RunnerBatchModal && (
        <RunnerBatchModal
          key={batch.runner.id}
          enabled={isOnline}
          {...batch}
          onClose={() => runs.chooseRunner(undefined)}
        />
      )}
      {testCase && TestCaseRunDevicePicker && (
        <TestCaseRunDevicePicker
          enabled={isOnline}
          projectId={testCase.projectId}
          onClose={() => runs.chooseDevice(undefined)}
          onRun={runs.runTestCase}
        />
      )}
    </>
  );
}
