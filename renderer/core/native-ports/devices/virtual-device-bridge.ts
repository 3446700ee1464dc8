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
import { getDesktopBridge } from '../../transport/desktop-bridge.ts';

/** The emulators and simulators of this computer, and the installation of a first one. */
export const virtualDeviceBridge = {
  list: async (): Promise<VirtualDeviceList> => {
    const list = getDesktopBridge()?.listVirtualDevices;
    return list ? VirtualDeviceList.parse(await list()) : { devices: [], unavailable: [] };
  },

  /** Boots a device. A refusal fails with its code as the message. */
  start: async (request: VirtualDeviceStartRequest): Promise<DeviceInfo> => {
    const checked = VirtualDeviceStartRequest.parse(request);
    const start = getDesktopBridge()?.startVirtualDevice;
    if (!start) throw new Error('SDK_UNAVAILABLE');
    const reply = VirtualDeviceStartReply.parse(await start(checked));
    if (!reply.success) throw new Error(reply.code);
    return reply.device;
  },

  setup: async (request: VirtualDeviceSetupRequest): Promise<VirtualDeviceSetupState> => {
    const checked = VirtualDeviceSetupRequest.parse(request);
    const setUp = getDesktopBridge()?.openVirtualDeviceSetup;
    if (!setUp) throw new Error('SDK_UNAVAILABLE');
    return VirtualDeviceSetupState.parse(await setUp(checked));
  },
};
