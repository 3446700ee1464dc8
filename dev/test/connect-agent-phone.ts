/*
 * Registers a computer as an agent and answers with a selection that names its phone. The order
 * counts: the phone is plugged in before the devices are listed, and its record is looked up only
 * after the inventory was reported.
 */
import { randomUUID } from 'node:crypto';
import type { AgentRegistry } from '../../main/core/agent/agent-registry.ts';
import type { DiscoverySelection } from '../../shared/contracts/discovery/discovery-selection.ts';
import type { Devices } from '../devices/devices.ts';
import { pixel } from '../devices/sample-phones.ts';
import type { Service } from '../service/service.ts';
import { openDeviceBridge, type PhoneTools } from './exploring-engine.ts';

const projectId = 'prj_dalmuri';

/** Gives a computer a phone of its own, which the service knows as the agent's. */
export async function connectAgentPhone(
  { registry, name }: { registry: AgentRegistry; name: string },
  service: Service,
  { phones, environment }: Devices,
  automationServer: string,
  /** A simulator has to be among those that this computer's Xcode lists. */
  simulator?: string,
) {
  // A random serial keeps the phones of several calls apart.
  const serial = simulator ?? randomUUID();
  if (!simulator) phones.plugIn({ ...pixel, serial });
  const phoneTools: PhoneTools = { androidSdk: environment.ANDROID_SDK_ROOT, automationServer };
  // Keeps the last 50 characters: a name of 60 loses its first 10, a shorter one stays whole.
  const agent = await registry.register({ name: name.slice(-50), projectIds: [projectId] });
  if (!('agentId' in agent) || !agent.agentId) throw new Error('This computer is no agent');
  const { agentId } = agent;
  await registry.reportDeviceInventory(await openDeviceBridge(phoneTools).listDevices());
  const device = service.control.records.agentDevices.where({ agentId, deviceKey: serial }).first();
  // Without a matching record the deviceId is empty, and no error is thrown here.
  const selection: DiscoverySelection = {
    projectId,
    agentId,
    deviceId: device?.id ?? '',
    deviceKeySnapshot: serial,
    platform: simulator ? 'IOS' : 'ANDROID',
    packageSnapshot: 'example.dalmuri.app',
  };
  return { phoneTools, selection, phone: phones.inHand(serial) };
}
