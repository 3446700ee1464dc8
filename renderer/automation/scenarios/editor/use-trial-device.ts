/*
 * Joins four readings, the computer's devices, the agent's state, the agent's devices and the
 * worker's state, into the devices on offer, the chosen one and at most one reason for refusal.
 * The agent comes first because its id feeds the query for its devices, whose result feeds the
 * options and then the refusals.
 */
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { useAgentDevices } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { canStartWorker } from '../../devices/connection/can-start-worker.ts';
import { useAgentState } from '../../devices/connection/use-agent-state.ts';
import { useWorkerState } from '../../devices/connection/use-worker-state.ts';
import { listAgentDeviceOptions } from '../../devices/select/agent-device-options.ts';
import type { ScenarioPlace } from './use-scenario-place.ts';

type Options = {
  projectId: string;
  place: Pick<ScenarioPlace, 'app' | 'isReady'>;
  deviceId: string;
};

/** On which devices of this computer single steps can be tried, and whether the chosen one can take any now. */
export function useTrialDevice({ projectId, place, deviceId }: Options) {
  const { devices } = useDevices();
  const isOnline = useOnlineStatus();
  const agent = useAgentState(true).state;
  const worker = useWorkerState(true);
  // An agent in any other status counts as none: its id becomes '' and its projects are unknown,
  // so desktopRun.noAgent applies.
  const registered = agent.data?.status === 'registered' ? agent.data : undefined;
  const agentId = registered?.agentId ?? '';
  const agentDevices = useAgentDevices(projectId, agentId, isOnline);

  const offered = place.app
    ? listAgentDeviceOptions({
        agentDevices: agentDevices.data ?? [],
        agentId,
        platform: place.app.platform,
        devices,
        statuses: ['READY', 'BUSY'],
      })
    : [];
  // An id that is no longer among the options finds nothing, so a stale choice is refused like an
  // absent one.
  const device = offered.find(({ value }) => value === deviceId);

  const { status, deviceId: workerKey, platform: workerPlatform } = worker.state.data ?? {};
  const isWorkerActive = status === 'polling' || status === 'running' || status === 'stopping';
  // With neither worker data nor a device, both comparisons are undefined === undefined and hold.
  // That changes nothing, as isWorkerActive is false then.
  const isWorkerHere = workerKey === device?.deviceId && workerPlatform === device?.platform;
  const isRead = !agentDevices.isError && !worker.state.isError && !agent.isError;

  // The first pair that applies wins, so general causes stand before those that follow from them:
  // offline with an empty list reports desktopRun.offline, not desktopRun.noDevice. A worker
  // polling or running on the chosen device refuses nothing, but a stopping one refuses wherever
  // it is.
  const refusals: [boolean, MessageKey][] = [
    [!isOnline, 'desktopRun.offline'],
    [!place.isReady || !isRead, 'desktopRun.required'],
    [!registered?.projectIds.includes(projectId), 'desktopRun.noAgent'],
    [offered.length === 0, 'desktopRun.noDevice'],
    [!device, 'desktopWorker.chooseDevice'],
    [status === 'stopping' || (isWorkerActive && !isWorkerHere), 'desktopRun.workerBusy'],
  ];
  return {
    agent,
    worker,
    agentDevices,
    offered,
    device,
    phone: devices.find(({ deviceId: key }) => key === device?.deviceId),
    canStartWorker: canStartWorker(worker.state.data),
    /** Why no step can be tried now. */
    refusal: refusals.find(([applies]) => applies)?.[1],
  };
}

export type TrialDevice = ReturnType<typeof useTrialDevice>;
