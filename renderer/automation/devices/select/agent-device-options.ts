import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { AgentDevice } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import type { DeviceOption } from './device-option.ts';

type Choice = {
  /** The devices as the service lists them. */
  agentDevices: readonly AgentDevice[];
  /** The id of this computer's agent. */
  agentId: string | undefined;
  platform: AgentDevice['platform'];
  /** The devices that this computer sees. */
  devices: readonly DeviceInfo[];
  /** Which statuses at the service are accepted. */
  statuses: readonly string[];
};

/** The devices that runs can be queued for: ready here, and known to the service as this computer's. */
export function listAgentDeviceOptions(choice: Choice): (DeviceOption & { deviceId: string })[] {
  const platform = choice.platform === 'IOS' ? 'ios' : 'android';
  const ready = choice.devices.filter((device) => device.status === 'READY' && device.platform === platform);
  return choice.agentDevices.flatMap(({ id, agentId, deviceKey, model, ...known }) => {
    const local = ready.find(({ deviceId }) => deviceId === deviceKey);
    const isOffered =
      agentId === choice.agentId &&
      known.platform === choice.platform &&
      choice.statuses.includes(known.status);
    if (!local || !isOffered) return [];
    const label = `${model ?? deviceKey} (${deviceKey})`;
    return { value: id, label, deviceId: deviceKey, platform, isRealDevice: local.isRealDevice };
  });
}
