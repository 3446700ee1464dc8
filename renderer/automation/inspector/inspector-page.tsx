import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DesktopScope } from '../../core/data/desktop-scope.ts';

type Props = { scope: DesktopScope; devices: DeviceInfo[]; isOnline: boolean };

/** Shows what the automation engine sees of an app on a device. */
export function InspectorPage(_props: Props) {
  return null;
}
