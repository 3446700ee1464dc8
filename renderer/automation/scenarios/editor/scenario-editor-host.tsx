import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { DesktopScope } from '../../../core/data/desktop-scope.ts';

type Props = { scope: DesktopScope; devices: DeviceInfo[]; isOnline: boolean };

/** Writes scenarios for test cases; another user or server starts with an empty draft. */
export function ScenarioEditorHost(_props: Props) {
  return null;
}
