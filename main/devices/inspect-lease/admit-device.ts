import { z } from 'zod';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { normalizeDeviceInventory, postDeviceInventory } from '../../core/agent/device-inventory.ts';
import { fetchAsAgent } from '../../core/agent/fetch-as-agent.ts';
import { readData } from '../../core/http/fetch-api.ts';
import type { DeviceBridge } from '../connected/device-bridge.ts';
import { readServerStatus } from '../connected/read-server-status.ts';
import {
  type IosSessionTarget,
  type ReadIosSigning,
  resolveIosDeviceTarget,
} from '../webdriver/ios-session-target.ts';
import { DeviceRefusedError } from './device-refused-error.ts';

const requestLimitMs = 5000;
const statusLimitMs = 30_000;

export type AdmissionOptions = {
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  readIosSigning: ReadIosSigning;
  /** The local automation server's address. */
  automationServer: string;
  /** Told before each step, for the log of a failure. */
  onStage?: (stage: string) => void;
};

export type WantedDevice = {
  credential: ExecutionCredential;
  projectId: string;
  deviceId: string;
  platform: MobilePlatform;
};

export type AdmittedDevice = {
  /** The service's own id of the device. */
  serverDeviceId: string;
  iosTarget: IosSessionTarget | undefined;
};

/** Makes sure that a device is there, known to the service and within reach of the automation server. */
export async function admitDevice(
  { deviceBridge, readIosSigning, automationServer, onStage }: AdmissionOptions,
  { credential, deviceId, platform }: WantedDevice,
  signal: AbortSignal,
): Promise<AdmittedDevice> {
  const devices = await deviceBridge.listDevices();
  const device = devices.find(
    (known) => known.deviceId === deviceId && known.platform === platform && known.status === 'READY',
  );
  if (!device) throw new DeviceRefusedError('DEVICE_UNAVAILABLE');
  const iosTarget =
    platform === 'ios' ? await resolveIosDeviceTarget(device, credential, signal, readIosSigning) : undefined;

  onStage?.('inventory-report');
  await postDeviceInventory(credential, normalizeDeviceInventory(devices, deviceId), signal);
  onStage?.('inventory-read');
  const serverDeviceId = await findServerDevice(credential, device, signal);

  onStage?.('appium-status');
  const server = await readServerStatus(automationServer, { timeoutMs: statusLimitMs, signal });
  if (!server.isReady) throw new DeviceRefusedError('ENGINE_UNAVAILABLE');
  return { serverDeviceId, iosTarget };
}

async function findServerDevice(
  credential: ExecutionCredential,
  { deviceId, platform }: DeviceInfo,
  signal: AbortSignal,
): Promise<string> {
  const response = await fetchAsAgent(credential, 'agents/devices', {
    method: 'GET',
    timeoutMs: requestLimitMs,
    signal,
  });
  const Wanted = z.object({
    id: z.string(),
    agentId: z.literal(credential.agentId),
    deviceKey: z.literal(deviceId),
    platform: z.literal(platform === 'ios' ? 'IOS' : 'ANDROID'),
    status: z.literal('READY'),
  });
  const { data: known = [] } = z.array(z.unknown()).safeParse(await readData(response));
  const device = known.map((entry) => Wanted.safeParse(entry).data).find(Boolean);
  if (response.status !== 200 || !device) throw new DeviceRefusedError('DEVICE_UNAVAILABLE');
  return device.id;
}
