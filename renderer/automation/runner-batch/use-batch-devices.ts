import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import type { AgentDevice } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useAgentDevices } from '../../core/data/mobile-runs/use-automation-runs.ts';
import { useAgentState } from '../devices/connection/use-agent-state.ts';
import { listAgentDeviceOptions } from '../devices/select/agent-device-options.ts';

type Options = {
  projectId: string;
  platform: AgentDevice['platform'];
  enabled: boolean;
};

/** The devices of this computer that a batch can run on, and whether it serves the project at all. */
export function useBatchDevices({ projectId, platform, enabled }: Options) {
  const { devices } = useDevices();
  const { state: agentState } = useAgentState(enabled);
  const agent = agentState.data?.status === 'registered' ? agentState.data : undefined;
  const agentId = agent?.agentId ?? '';
  const known = useAgentDevices(projectId, agentId, enabled, 3000);
  const offers = listAgentDeviceOptions({
    agentDevices: known.data ?? [],
    agentId,
    platform,
    devices,
    statuses: ['READY'],
  });

  return {
    agentState,
    known,
    offers,
    servesProject: agent?.projectIds.includes(projectId) === true,
    /** The service's id of a device that has just been started; null while it isn't ready there. */
    findStarted: async ({ deviceId }: DeviceInfo) => {
      const { data = [] } = await known.refetch();
      return data.find(({ deviceKey, status }) => deviceKey === deviceId && status === 'READY')?.id ?? null;
    },
  };
}
