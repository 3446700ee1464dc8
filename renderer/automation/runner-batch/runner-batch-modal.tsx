import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DesktopScope } from '../../core/data/desktop-scope.ts';

type Props = {
  scope: DesktopScope;
  projectId: string;
  runner: { id: string; name: string };
  platform: 'ANDROID' | 'IOS' | 'WEB';
  devices: DeviceInfo[];
  enabled: boolean;
  onClose: () => void;
};

/** Runs all records of a runner on one device, one after another. */
export function RunnerBatchModal(_props: Props) {
  return null;
}
