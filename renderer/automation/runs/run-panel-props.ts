import type { PreparedRun, SelectedRun } from '../../core/data/mobile-runs/run-requests.ts';

export type RunPanelProps = {
  /** The project that is chosen at first. */
  projectId: string;
  /** Whether the panel is visible; it stays mounted while other tools are open. */
  isActive: boolean;
  selectedRun?: SelectedRun;
  /** A test case to run as soon as everything is chosen. The result goes into a runner's record. */
  initialTarget?: PreparedRun;
  preferredDeviceKey?: string;
  onDeviceSelected: (deviceKey: string) => void;
  /** Leads to the scenario of a test case that can't be run as it is. */
  onOpenScenario: (scenario: { projectId: string; testCaseId: string; versionId: string }) => void;
  onBackToTestCase?: () => void;
  onNewExecution: () => void;
};
