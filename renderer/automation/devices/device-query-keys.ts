import type { DesktopScope } from '../../core/transport/desktop-scope.ts';

/** The cache keys of what this computer knows of its devices. Each names the account that it was read for. */
const scoped =
  (subject: string) =>
  ({ serverUrl, userId }: DesktopScope): string[] => [subject, serverUrl, userId];

export const agentQueryKeys = { root: scoped('desktop-agent') };
export const workerQueryKeys = { root: scoped('desktop-worker') };

export const deviceQueryKeys = {
  /** For all platforms; a platform follows it. */
  engine: ['desktop-appium'],
  sessions: scoped('desktop-device-sessions'),
  virtualDevices: scoped('desktop-virtual-devices'),
  virtualInstall: scoped('desktop-virtual-install'),
  iosSigning: scoped('desktop-ios-signing'),
  helpers: (scope: DesktopScope, deviceId: string) => [
    ...scoped('android-automation-helpers')(scope),
    deviceId,
  ],
  helperCleanup: (scope: DesktopScope, deviceId: string) => [
    ...scoped('android-helper-cleanup')(scope),
    deviceId,
  ],
};
