import { join } from 'node:path';
import type {
  AndroidHelperBaselines,
  VirtualDeviceSetup,
  VirtualDevices,
} from '../host/ports/device-ports.ts';
import { AdbManager } from './android/adb-manager.ts';
import { DeviceBridge } from './bridge/device-bridge.ts';
import { AutomationEngine } from './engine/automation-engine.ts';
import { IosManager } from './ios/ios-manager.ts';
import { setAndroidSessionPreparation } from './webdriver/android-session-preparation.ts';
import { getKnownSessions } from './webdriver/known-sessions.ts';

/*
 * Stands where this build has no device engine. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

function refuse(code: string) {
  return async (): Promise<never> => {
    throw new Error(code);
  };
}

const nothing = () => {};

const androidHelperBaselines: AndroidHelperBaselines = {
  prepare: refuse('STORAGE_UNAVAILABLE'),
  cleanup: async () => ({ ok: false, code: 'STORAGE_UNAVAILABLE' }),
};

const virtualDevices: VirtualDevices = {
  list: async () => ({ devices: [], unavailable: ['android', 'ios'] }),
  start: refuse('SDK_UNAVAILABLE'),
  openAppStore: refuse('SDK_UNAVAILABLE'),
};

const virtualDeviceSetup: VirtualDeviceSetup = {
  state: { phase: 'IDLE', platform: null, progress: null, license: null, licenseId: null, error: null },
  start: () => {
    throw new Error('TOOLS_UNAVAILABLE');
  },
  answer: nothing,
  cancel: nothing,
};

type DeviceEngineOptions = { userData: string };

/** Where the automation server answers on this computer. */
const automationPort = 4723;

/** Finds phones, emulators and simulators, and prepares them for automation. */
export function createDeviceEngine({ userData }: DeviceEngineOptions) {
  return {
    deviceBridge: new DeviceBridge({
      android: new AdbManager(),
      ios: new IosManager(),
      automationServer: `http://127.0.0.1:${automationPort}`,
      getKnownSessions,
    }),
    createAutomationEngine: () =>
      new AutomationEngine({ root: join(userData, 'automation-engine'), port: automationPort }),
    setAndroidSessionPreparation,
    androidHelperBaselines,
    virtualDevices,
    virtualDeviceSetup,
  };
}
