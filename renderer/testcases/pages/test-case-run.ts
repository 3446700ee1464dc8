import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';

/** How the desktop runs test cases. Without `onRunTestCase` no screen offers it. */
export type TestCaseRun = {
  onRunTestCase?: (testCase: TestCase) => void;
  /** Shows the button, but the user's role allows no run. */
  runDisabled?: boolean;
  /** Names the device that a run would use. */
  runDeviceLabel?: string;
};
