import { z } from 'zod';
import { AgentAuthError } from '../../../shared/contracts/channels/agent-auth-error.ts';
import { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { printableText } from '../../../shared/contracts/primitives.ts';
import { readData } from '../http/fetch-api.ts';
import { isPassingStatus } from '../http/passing-failure.ts';
import type { ExecutionCredential } from './agent-credential.ts';
import { fetchAsAgent, readAgentAuthFailure } from './fetch-as-agent.ts';

/** The most that the server takes from one computer. A Mac may have many more simulators. */
const mostDevices = 50;

const Label = z.string().max(200).regex(printableText);

/** What its owner called a device, or nothing when that can't be told. */
const GivenName = z
  .string()
  .transform((name) => name.replace(/\s+/g, ' ').trim())
  .pipe(Label)
  .optional()
  .catch(undefined);

const ReportedDevice = DeviceInfo.extend({
  deviceId: Label.regex(/^\S+$/),
  model: GivenName,
  platformVersion: GivenName,
  // Without a default: an unknown kind must not be reported as a real device.
  isRealDevice: z.boolean(),
}).transform(({ deviceId, platform, status, isRealDevice, model, platformVersion }) => ({
  deviceKey: deviceId,
  platform: platform === 'ios' ? ('IOS' as const) : ('ANDROID' as const),
  status: status === 'OFFLINE' ? ('DISCONNECTED' as const) : status,
  isRealDevice,
  ...(model !== undefined && { model }),
  ...(platformVersion !== undefined && { platformVersion }),
}));

/** One device of this computer as the server knows it. */
export type AgentInventoryDevice = z.infer<typeof ReportedDevice>;

export type InventoryReport = { status: 'reported' | 'not-connected'; deviceCount: number };

/**
 * The devices that the server can take, the most useful first: the one that work was asked for, then those that are on.
 * To the server, one that is left out is switched off.
 */
export function normalizeDeviceInventory(
  devices: readonly DeviceInfo[],
  chosenId?: string,
): AgentInventoryDevice[] {
  const isOff = ({ status }: DeviceInfo) => status === 'OFFLINE' || status === 'DISCONNECTED';
  const uselessness = (device: DeviceInfo) =>
    device.deviceId === chosenId ? 0 : 1 + Number(isOff(device)) * 2 + Number(!device.isRealDevice);
  const known = new Map<string, AgentInventoryDevice>();
  for (const device of devices.toSorted((a, b) => uselessness(a) - uselessness(b))) {
    const { data } = ReportedDevice.safeParse(device);
    if (data && !known.has(data.deviceKey)) known.set(data.deviceKey, data);
  }
  return [...known.values()].slice(0, mostDevices);
}

/** Tells the server all devices of this computer; those it does not hear of count as disconnected. */
export async function postDeviceInventory(
  credential: ExecutionCredential,
  devices: readonly AgentInventoryDevice[],
  signal?: AbortSignal,
): Promise<InventoryReport> {
  const response = await fetchAsAgent(credential, 'agents/devices', {
    method: 'POST',
    body: { devices },
    signal,
  }).catch((cause) => {
    throw new Error('INVENTORY_REPORT_FAILED', { cause });
  });
  if (!response.ok) {
    const refusal = await readAgentAuthFailure(response);
    if (refusal) throw new AgentAuthError(refusal);
    // A server that is busy or broken counts as one that cannot be reached.
    const { status } = response;
    const cause = isPassingStatus(status) ? new TypeError(`Status ${status}`, { cause: status }) : undefined;
    throw new Error('INVENTORY_REPORT_FAILED', { cause });
  }
  const Receipt = z.object({
    agentId: z.literal(credential.agentId),
    deviceCount: z.literal(devices.length),
    devices: z.array(z.unknown()).length(devices.length),
  });
  const receipt = await readData(response).catch(() => undefined);
  if (!Receipt.safeParse(receipt).success) throw new Error('INVENTORY_REPORT_FAILED');
  return { status: 'reported', deviceCount: devices.length };
}
