import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { DesktopScope } from '../../../core/data/desktop-scope.ts';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';

type Props = {
  scope: DesktopScope;
  projectId: string;
  testCaseId: string;
  app: MobileApp;
  devices: DeviceInfo[];
  enabled: boolean;
  disabled: boolean;
  agentReady: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onAccepted: (version: ScenarioVersion) => void;
};

/** Has a scenario written from a test case and the collected screens of its app. */
export function ScenarioGenerationPanel(_props: Props) {
  return null;
}
