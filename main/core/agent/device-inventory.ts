import { z } from 'zod';
import { AgentAuthError } from '../../../shared/contracts/channels/agent-auth-error.ts';
import { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { printableText } from '../../../shared/contracts/primitives.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { readData } from '../http/fetch-api.ts';
import { isPassingStatus } from '../http/passing-failure.ts';
import type { ExecutionCredential } from './agent-credential.ts';
import { fetchAsAgent, readAgentAuthFailure } from './fetch-as-agent.ts';

const Label = z.string().max(200).regex(printableText);

const ReportedDevice = DeviceInfo.extend({
  deviceId: Label.regex(/^\S+$/),
  model: Label.optional(),
  platformVersion: Label.optional(),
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

const DeviceInventory = z
  .array(ReportedDevice)
  .max(50)
  .refine((devices) => isDistinct(devices.map(({ deviceKey }) => deviceKey)));

/** One device of this computer as the server knows it. */
export type AgentInventoryDevice = z.infer<typeof ReportedDevice>;

export type InventoryReport = { status: 'reported' | 'not-connected'; deviceCount: number };

export function normalizeDeviceInventory(devices: unknown): AgentInventoryDevice[] {
  const { data } = DeviceInventory.safeParse(devices);
  if (!data) throw new Error('INVALID_DEVICE_INVENTORY');
  return data;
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
    const cause = isPassingStatus(response.status) ? new TypeError(`Status ${response.status}`) : undefined;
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
