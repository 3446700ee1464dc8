import type { AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';

type EnsureProjectOptions = {
  agentRegistry: Pick<AgentRegistry, 'getState' | 'reportDeviceInventory'>;
  ensureAgentProject: (projectId: string) => Promise<AgentState>;
  discoveryController: Pick<DiscoveryController, 'isBusy'>;
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
};

/** Makes this computer an agent of the project, and tells the server which devices it has. */
export async function ensureProject(
  { agentRegistry, ensureAgentProject, discoveryController, deviceBridge }: EnsureProjectOptions,
  projectId: string,
): Promise<AgentState> {
  if (discoveryController.isBusy()) {
    // Changing the registration would cut the exploration off from the server.
    const state = await agentRegistry.getState();
    if (state.status === 'registered' && state.projectIds.includes(projectId)) return state;
    throw new Error('WORKER_BUSY');
  }
  const state = await ensureAgentProject(projectId);
  if (state.status !== 'registered') return state;
  try {
    await agentRegistry.reportDeviceInventory(await deviceBridge.listDevices());
    return state;
  } catch {
    return { ...state, status: 'error', error: 'REQUEST_FAILED' };
  }
}
