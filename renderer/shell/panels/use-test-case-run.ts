import type { TestCaseRun } from '../../testcases/pages/test-case-run.ts';
import { useRunDevice } from '../computer/use-run-device.ts';
import { useShell } from '../place/use-shell.ts';

/** Lets a screen run the test cases that it shows on a device of this computer. */
export function useTestCaseRun(projectId: string): TestCaseRun {
  const { runs, access } = useShell();
  return {
    onRunTestCase: ({ id }) => runs.chooseDevice({ projectId, testCaseId: id }),
    runDisabled: !access.canWrite,
    runDeviceLabel: useRunDevice().label,
  };
}
