/*
 * Assembles the device services around one automation server address and one user data folder. The
 * port goes both into the address that the bridge receives and into the engines made later, so
 * that they meet at the same server.
 */
import { join } from 'node:path';
import { AdbManager } from './android/adb-manager.ts';
import { DeviceBridge } from './connected/device-bridge.ts';
import { AutomationEngine } from './engine/automation-engine.ts';
import { IosManager } from './ios/ios-manager.ts';
import { VirtualDeviceManager } from './virtual/virtual-device-manager.ts';
import { VirtualDeviceSetupTask } from './virtual-setup/virtual-device-setup-task.ts';
import { setAndroidSessionPreparation } from './webdriver/android-session-preparation.ts';
import { getKnownSessions } from './webdriver/known-sessions.ts';

type DeviceEngineOptions = {
  userData: string;
  /** Where the Android SDK's command-line tools are distributed. */
  androidRepository?: string | undefined;
  /** Where the automation server answers on this computer. */
  automationPort?: number | undefined;
};

/** Finds phones, emulators and simulators, and prepares them for automation. */
export function createDeviceEngine({
  androidRepository = 'https://dl.google.com/android/repository/',
  automationPort = 4723,
  userData,
}: DeviceEngineOptions) {
  // The loopback address keeps this traffic on the computer itself.
  const automationServer = `http://127.0.0.1:${automationPort}`;
  return {
    automationServer,
    deviceBridge: new DeviceBridge({
      android: new AdbManager(),
      ios: new IosManager(),
      automationServer,
      getKnownSessions,
    }),
    // A function and not an instance, because an engine that was stopped cannot be used again.
    // Engines from later calls share the same folder and port.
    createAutomationEngine: () =>
      new AutomationEngine({ root: join(userData, 'automation-engine'), port: automationPort }),
    setAndroidSessionPreparation,
    virtualDevices: new VirtualDeviceManager(),
    virtualDeviceSetup: new VirtualDeviceSetupTask({ repository: androidRepository }),
  };
}
