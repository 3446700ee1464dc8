import { AppiumPrepareRequest, AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import { VirtualDeviceSetupRequest } from '../../../shared/contracts/devices/virtual-device-setup.ts';
import { AppStoreRequest } from '../../../shared/contracts/devices/virtual-devices.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { AutomationEngine } from '../../devices/engine/automation-engine.ts';
import type { VirtualDeviceManager } from '../../devices/virtual/virtual-device-manager.ts';
import type { VirtualDeviceSetupTask } from '../../devices/virtual-setup/virtual-device-setup-task.ts';
import type { Handlers } from './handler.ts';
import { startVirtualDevice, type VirtualDeviceStartOptions } from './start-virtual-device.ts';

type VirtualDeviceHandlersOptions = VirtualDeviceStartOptions & {
  auth: Pick<DesktopAuth, 'getLocalIdentity'>;
  currentEngine: () => Pick<AutomationEngine, 'ensure'>;
  deviceBridge: Pick<DeviceBridge, 'getDeviceSessionStates'>;
  virtualDeviceSetup: VirtualDeviceSetupTask;
  virtualDevices: VirtualDeviceManager;
};

export function createVirtualDeviceHandlers(
  options: VirtualDeviceHandlersOptions,
): Handlers<'virtual-devices' | 'devices' | 'appium'> {
  const { activity, auth, currentEngine, deviceBridge, enqueue } = options;
  const { virtualDeviceSetup, virtualDevices } = options;

  /** For a mere look at this computer, which pages take every second. */
  const isSignedIn = () => !activity.isBusy && auth.getLocalIdentity() !== null;
  const mayWork = async () => isSignedIn() && (await auth.getSession()) !== null && !activity.isBusy;

  return {
    'virtual-devices:list': () => virtualDevices.list(),
    'virtual-devices:start': (request) => startVirtualDevice(options, request),
    'virtual-devices:setup': async (argument) => {
      const request = VirtualDeviceSetupRequest.parse(argument);
      const isAllowed = request.action === 'start' ? await mayWork() : isSignedIn();
      if (!isAllowed) throw new Error('SESSION_CHANGED');
      if (request.action === 'start') virtualDeviceSetup.start(request.platform);
      if (request.action === 'cancel') virtualDeviceSetup.cancel();
      if (request.action === 'license') virtualDeviceSetup.answer(request.accepted, request.licenseId);
      return virtualDeviceSetup.state;
    },

    'devices:session-states': () =>
      enqueue(async () => (isSignedIn() ? deviceBridge.getDeviceSessionStates() : [])),
    'devices:open-store': async (argument) => {
      if (!(await auth.getSession())) throw new Error('Unauthorized');
      const { deviceId, app } = AppStoreRequest.parse(argument);
      await virtualDevices.openAppStore(deviceId, app);
    },

    'appium:prepare': async (argument = { platform: 'android' }) => {
      const request = AppiumPrepareRequest.safeParse(argument);
      if (!request.success) return { success: false, code: 'PLATFORM_UNSUPPORTED' };
      try {
        if (!(await mayWork())) return { success: false, code: 'SESSION_CHANGED' };
        await currentEngine().ensure(request.data.platform, request.data.allowInstall);
        return { success: true };
      } catch (error) {
        if (!(error instanceof AppiumSetupError)) return { success: false, code: 'SETUP_FAILED' };
        return { success: false, code: error.code, ...(error.stage && { stage: error.stage }) };
      }
    },
  };
}
