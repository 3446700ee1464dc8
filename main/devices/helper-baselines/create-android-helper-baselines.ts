import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { AskOverMainWindow } from '../../core/consent/ask-over-main-window.ts';
import { openSecureStore, type SecureFolder } from '../../core/storage/secure-json-store.ts';
import type { DeviceBridge } from '../connected/device-bridge.ts';
import type { AutomationEngine } from '../engine/automation-engine.ts';
import { AndroidHelperBaselines } from './android-helper-baselines.ts';
import { assertDeviceIdle } from './assert-device-idle.ts';

type CompositionOptions = {
  activity: Pick<HostActivity, 'isBusy'>;
  auth: Pick<DesktopAuth, 'createIosSigningAccess' | 'requestApi'>;
  secureFolder: SecureFolder;
  deviceBridge: Pick<
    DeviceBridge,
    'getAndroidHelperMaintenance' | 'getDeviceSessionStates' | 'isAppiumReady'
  >;
  currentEngine: () => Pick<AutomationEngine, 'ensure' | 'hasAuditedAndroidCleanupDriver'>;
  isDeviceAutomationBusy: () => boolean;
  askOverMainWindow: AskOverMainWindow;
};

export function createAndroidHelperBaselines(options: CompositionOptions): AndroidHelperBaselines {
  const { activity, askOverMainWindow, auth, currentEngine, deviceBridge } = options;
  const idleOptions = {
    deviceBridge,
    isBusy: () => activity.isBusy || options.isDeviceAutomationBusy(),
    requestApi: auth.requestApi.bind(auth),
  };
  return new AndroidHelperBaselines({
    store: openSecureStore(options.secureFolder, 'android-helper-baselines.enc', { durable: true }),
    async authorize(scope, signal) {
      // The access for iOS signing only asks who is signed in, which is all that these notes need.
      const grant = auth.createIosSigningAccess(scope, signal);
      try {
        await raceAbort(signal, grant.authorize);
        return grant;
      } catch (error) {
        grant.dispose();
        throw error;
      }
    },
    device: (deviceId) => deviceBridge.getAndroidHelperMaintenance(deviceId),
    auditedDriver: () => currentEngine().hasAuditedAndroidCleanupDriver(),
    async assertIdle(deviceId, signal) {
      // Only a running server can tell that no session holds the device, and after a start none runs yet.
      if (!(await deviceBridge.isAppiumReady(signal)))
        await raceAbort(signal, () => currentEngine().ensure('android', false)).catch(() => {});
      await assertDeviceIdle(idleOptions, deviceId, signal);
    },
    async confirm({ deviceId, locale }, signal) {
      if (activity.isBusy) return false;
      return askOverMainWindow({
        title: catalogs['androidHelpers.cleanupTitle'][locale],
        message: catalogs['androidHelpers.cleanupConfirm'][locale],
        detail: deviceId,
        refuse: catalogs['common.cancel'][locale],
        accept: catalogs['androidHelpers.cleanup'][locale],
        signal,
      });
    },
  });
}
