import type { DesktopScope } from '../../core/transport/desktop-scope.ts';

/** Makes cache keys that name the account, as another user must not see what was read for it. */
const scoped =
  (subject: string) =>
  ({ serverUrl, userId }: DesktopScope): string[] => [subject, serverUrl, userId];

export const agentQueryKeys = { root: scoped('desktop-agent') };
export const workerQueryKeys = { root: scoped('desktop-worker') };

export const deviceQueryKeys = {
  /** Covers all platforms; a reading for one of them adds its name. */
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
