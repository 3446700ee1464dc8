import type { DesktopScope } from '../../core/data/desktop-scope.ts';

/** The record that a run's result is meant for. */
export type RunnerTarget = {
  projectId: string;
  testCaseId: string;
  platform: 'ANDROID' | 'IOS';
  testRunnerId: string;
  testCaseRecordId: string;
};

type Props = {
  scope: DesktopScope;
  projectId: string;
  testCaseId: string;
  /** Missing while no app is chosen. */
  platform?: RunnerTarget['platform'];
  enabled: boolean;
  disabled: boolean;
  /** Told nothing while the choice is incomplete. */
  onChange: (target: RunnerTarget | undefined) => void;
};

/** Leads from the milestone over plan and runner to the record of a test case. */
export function RunnerTargetSelect(_props: Props) {
  return null;
}
