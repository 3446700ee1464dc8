import type {
  AndroidHelperBaselines,
  AndroidSessionPreparation,
  AutomationEngine,
  DeviceBridge,
  VirtualDeviceSetup,
  VirtualDevices,
} from '../host/ports/device-ports.ts';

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

const deviceBridge: DeviceBridge = {
  initializeRunner: nothing,
  stopRunner: nothing,
  emergencyStop: () => ({ success: true, timestamp: Date.now() }),
  onLogout: nothing,
  cancelActiveRun: () => ({ cancelled: false, message: '현재 진행 중인 실행 작업이 없습니다.' }),
  listDevices: async () => [],
  listAndroidDevices: async () => [],
  getDeviceSessionStates: async () => [],
  getAndroidAutomationHelpers: refuse('DEVICES_UNAVAILABLE'),
  getDiagnostics: async () => ({
    nodeVersion: process.version,
    platform: process.platform,
    adbAvailable: false,
    appiumRunning: false,
    devicesConnectedCount: 0,
    inventoryErrors: [
      { platform: 'android', code: 'UNAVAILABLE' },
      { platform: 'ios', code: 'UNAVAILABLE' },
    ],
    agentStatus: 'idle',
  }),
};

const automationEngine: AutomationEngine = {
  ensure: refuse('SETUP_FAILED'),
  driverInstalled: async () => false,
  stop: nothing,
};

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

/** Finds phones, emulators and simulators, and prepares them for automation. */
export function createDeviceEngine() {
  return {
    deviceBridge,
    createAutomationEngine: () => automationEngine,
    setAndroidSessionPreparation: nothing as (preparation: AndroidSessionPreparation) => void,
    androidHelperBaselines,
    virtualDevices,
    virtualDeviceSetup,
  };
}
