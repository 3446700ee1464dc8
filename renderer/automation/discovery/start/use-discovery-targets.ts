/*
 * Brings together the project's apps, the devices registered with its agent and the virtual
 * devices, and works out where an exploration can start. A value of the device field goes through
 * `choose`, which turns it into a complete start choice or into undefined. When the target is a
 * virtual device, `bootDevice` starts it, reads the agent's list again and answers the matching
 * record. The readings share one `enabled` switch, except the plain device list, which takes none.
 */
import { DiscoveryPlatform } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { executionTargetFor } from '../../../../shared/contracts/mobile-runs/execution-targets.ts';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { useAgentDevices } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import type { Project } from '../../../core/data/projects/project-records.ts';
import { useProjectAgentConnection } from '../../devices/connection/use-project-agent-connection.ts';
import { listAgentDeviceOptions } from '../../devices/select/agent-device-options.ts';
import { virtualIdOf } from '../../devices/select/desktop-device-options.ts';
import { useVirtualDevices } from '../../devices/virtual/use-virtual-devices.ts';
import type { StartChoice } from './begin-discovery.ts';

type Options = {
  project: Project | undefined;
  projectId: string;
  enabled: boolean;
};

const platformOf = { android: 'ANDROID', ios: 'IOS' } as const;

/** On which devices the project's apps can be explored. */
export function useDiscoveryTargets({ project, projectId, enabled }: Options) {
  const { devices } = useDevices();
  const connection = useProjectAgentConnection(projectId, enabled);
  // Without a registered connection there is no agent id, and `choose` then answers undefined even
  // for a device that is found.
  const agentId = connection.data?.status === 'registered' ? connection.data.agentId : undefined;
  const known = useAgentDevices(projectId, agentId ?? '', enabled, 10_000);
  const virtual = useVirtualDevices(enabled);

  // Null while the project is unknown, so no platform passes the filter below and both device
  // lists stay empty until it has loaded.
  const appOn = (platform: string) => (project ? executionTargetFor(project, platform) : null);
  const platforms = DiscoveryPlatform.options.filter(appOn);
  // Used for the options and again after a boot, so a device that comes up as BUSY is still
  // accepted there.
  const statuses = ['READY', 'BUSY'];
  const agentDevices = known.data ?? [];
  const ready = platforms.flatMap((platform) =>
    listAgentDeviceOptions({ agentDevices, agentId, platform, devices, statuses }),
  );
  const virtualDevices = virtual.inventory.data?.devices.filter((device) => appOn(device.platform)) ?? [];

  function findTarget(value: string | null): StartChoice['target'] | undefined {
    // The value must be among the offered options as well as in the agent's list, so a device that
    // is known but no longer offered is not a target.
    const device =
      ready.some((option) => option.value === value) && agentDevices.find(({ id }) => id === value);
    if (device) return { device };
    const virtualDevice = virtualDevices.find(({ id }) => value && id === virtualIdOf(value));
    return virtualDevice && { virtualDevice };
  }

  // An empty list proves nothing while one of these is loading, so `lacksDevice` stays false until
  // all three are through.
  const readings = [connection, known, virtual.inventory];
  return {
    connection,
    known,
    platforms,
    ready,
    lacksDevice: ready.length + virtualDevices.length === 0 && !readings.some(({ isLoading }) => isLoading),
    /** The target that a value of the device field stands for; undefined when it can't be explored any more. */
    choose(value: string | null): StartChoice | undefined {
      const target = findTarget(value);
      const platform =
        target && ('device' in target ? target.device.platform : platformOf[target.virtualDevice.platform]);
      const appId = platform && appOn(platform);
      return target && appId && agentId ? { projectId, agentId, platform, appId, target } : undefined;
    },
    /** Starts a virtual device, and answers it as the service knows it. */
    async bootDevice(id: string) {
      const { deviceId, platform } = await virtual.start.mutateAsync(id);
      // The list from before the boot may not show the device in its present state, hence the
      // second reading. If there is no data at all, the search runs over an empty list and the
      // answer is undefined.
      const { data = [] } = await known.refetch();
      return data.find(
        (device) =>
          device.deviceKey === deviceId &&
          device.agentId === agentId &&
          device.platform === platformOf[platform] &&
          statuses.includes(device.status),
      );
    },
  };
}

export type DiscoveryTargets = ReturnType<typeof useDiscoveryTargets>;
