import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import {
  VirtualDeviceSetupRequest,
  VirtualDeviceSetupState,
} from '../../../../shared/contracts/devices/virtual-device-setup.ts';
import {
  VirtualDeviceList,
  VirtualDeviceStartReply,
  VirtualDeviceStartRequest,
} from '../../../../shared/contracts/devices/virtual-devices.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** The emulators and simulators of this computer, and the installation of a first one. */
export const virtualDeviceBridge = {
  list: async (): Promise<VirtualDeviceList> =>
    VirtualDeviceList.parse(await getDesktopBridge().listVirtualDevices()),

  /** Boots a device. A refusal fails with its code as the message. */
  start: async (request: VirtualDeviceStartRequest): Promise<DeviceInfo> => {
    const checked = VirtualDeviceStartRequest.parse(request);
    const reply = VirtualDeviceStartReply.parse(await getDesktopBridge().startVirtualDevice(checked));
    if (!reply.success) throw new Error(reply.code);
    return reply.device;
  },

  setup: async (request: VirtualDeviceSetupRequest): Promise<VirtualDeviceSetupState> => {
    const checked = VirtualDeviceSetupRequest.parse(request);
    return VirtualDeviceSetupState.parse(await getDesktopBridge().openVirtualDeviceSetup(checked));
  },
};
