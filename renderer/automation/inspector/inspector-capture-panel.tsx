import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { ValidatedTarget } from '../../../shared/contracts/devices/inspector.ts';
import type { DesktopScope } from '../../core/data/desktop-scope.ts';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';

/** An element that was found again on the device, with what it takes to save it. */
export type PickedTarget = ValidatedTarget & { elementId: string };

type Props = {
  scope: DesktopScope;
  devices: DeviceInfo[];
  app: MobileApp | null;
  className?: string;
  /** Keeps the capture open on the device, so that a picked element can be checked there. */
  onTarget?: (target: PickedTarget) => void;
  /** Told the capture that is open on the device, and nothing once it is closed: its elements can't be saved then. */
  onCaptureChange?: (captureId: string | undefined) => void;
  disabled?: boolean;
  onBusyChange?: (isBusy: boolean) => void;
};

/** Takes a picture of an app's screen and lets elements be picked on it. */
export function InspectorCapturePanel(_props: Props) {
  return null;
}
