import type { TestCaseRun } from '../../testcases/pages/test-case-run.ts';
import { useShell } from '../place/use-shell.ts';
import { useRunDevice } from './use-run-device.ts';

/** Lets a screen run the test cases that it shows on a device of this computer. */
export function useTestCaseRun(projectId: string): TestCaseRun {
  const { runs, access } = useShell();
  return {
    onRunTestCase: ({ id }) => runs.chooseDevice({ projectId, testCaseId: id }),
    runDisabled: !access.canWrite,
    runDeviceLabel: useRunDevice().label,
  };
}
