import type { PreparedRun, SelectedRun } from '../../core/data/mobile-runs/run-requests.ts';
export type RunPanelProps = {
  /** Where the user stands, and so what is chosen at first. */
  projectId: string;
  /** Whether the panel is on screen; it lives on behind other tools. */
  isActive: boolean;
  selectedRun?: SelectedRun;
  /** The test case that shall run, into a runner's record, as soon as everything is chosen. */
  initialTarget?: PreparedRun;
  preferredDeviceKey?: string;
  onDeviceSelected: (deviceKey: string) => void;
  onBackToTestCase?: () => void;
  onNewExecution: () => void;
};
