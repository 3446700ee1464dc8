import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DesktopScope } from '../../core/data/desktop-scope.ts';

type Props = {
  scope: DesktopScope;
  projectId: string;
  devices: DeviceInfo[];
  enabled: boolean;
  onClose: () => void;
  onRun: (deviceKey: string) => void;
};

/** Asks on which device a test case shall run. */
export function TestCaseRunDevicePicker(_props: Props) {
  return null;
}
