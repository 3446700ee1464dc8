import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';

/** Whether devices of the platform can work with this computer: Apple's do with a Mac alone. */
export const hostRuns = (platform: MobilePlatform): boolean =>
  platform === 'android' || getDesktopBridge().platform === 'darwin';
