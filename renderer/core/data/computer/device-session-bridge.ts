import {
  type DeviceSessionState,
  DeviceSessionStates,
} from '../../../../shared/contracts/devices/device-session-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

export const deviceSessionBridge = {
  /** On which devices the automation engine holds a session. */
  states: async (signal?: AbortSignal): Promise<DeviceSessionState[]> => {
    const reply = await getDesktopBridge().getDeviceSessionStates();
    signal?.throwIfAborted();
    return DeviceSessionStates.parse(reply);
  },
};
