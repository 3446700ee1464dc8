import type { HostPlatform } from '../../../shared/contracts/channels/channel-map.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';

/** Whether devices of the platform can work with this computer: Apple's do with a Mac alone. */
export const hostRuns = (platform: MobilePlatform): boolean =>
  platform === 'android' || getDesktopBridge().platform === 'darwin';

/** Where Android's own tools install their SDK, written so that its user can open it. */
const sdkFolders: Record<HostPlatform, string> = {
  win32: '%LOCALAPPDATA%\\Android\\Sdk',
  darwin: '~/Library/Android/sdk',
  linux: '~/Android/Sdk',
};

export const androidSdkFolder = () => sdkFolders[getDesktopBridge().platform];

/** Whether a virtual device of the platform can be installed here. One that exists can be started on every computer. */
export const hostInstalls = (platform: MobilePlatform): boolean =>
  hostRuns(platform) && getDesktopBridge().platform !== 'win32';
