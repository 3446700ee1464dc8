/*
 * Translates a capture request into what the service knows: the project's app identifier, and the
 * service's own id for the connected device. Both lookups accept only replies that match the
 * request, and report anything else as a DesignCaptureError. The device lookup first sends the
 * present inventory and then reads the list back.
 */
import { z } from 'zod';
import type { DesignCaptureStartRequest } from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import {
  executionTargetFor,
  executionTargetsSchema,
} from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import type { ExecutionCredential } from '../../host/agent/agent-credential.ts';
import { normalizeDeviceInventory, postDeviceInventory } from '../../host/agent/device-inventory.ts';
import { fetchAsAgent } from '../../host/agent/fetch-as-agent.ts';
import type { DesktopAuth } from '../../host/session/desktop-auth.ts';
import { readData } from '../../host/session/fetch-api.ts';
import { DesignCaptureError } from './design-capture-error.ts';

const requestLimitMs = 5000;
const targetRules = {
  ANDROID: executionTargetsSchema.shape.androidPackage,
  IOS: executionTargetsSchema.shape.iosBundleId,
};

/** The app that the project is tested with on the platform. */
export async function findTargetApp(
  auth: Pick<DesktopAuth, 'requestApi'>,
  { projectId, platform }: DesignCaptureStartRequest,
): Promise<string> {
  const { status, data } = await auth.requestApi({ path: `/api/projects/${encodeURIComponent(projectId)}` });
  // The literal id ties the reply to this request, so data of another project fails the parse and
  // ends as PROJECT_UNAVAILABLE.
  const ProjectReply = z.object({
    data: z.object({
      id: z.literal(projectId),
      androidPackage: z.string().nullish(),
      iosBundleId: z.string().nullish(),
    }),
  });
  const { data: reply } = ProjectReply.safeParse(data);
  if (status !== 200 || !reply) throw new DesignCaptureError('PROJECT_UNAVAILABLE');
  const target = executionTargetFor(reply.data, platform);
  // An identifier that is present but malformed for its platform is handled like a missing one.
  if (!target || !targetRules[platform].safeParse(target).success) {
    throw new DesignCaptureError('TARGET_MISSING');
  }
  return target;
}

/** The service's own id of a device, after it has been told what is connected now. */
export async function findServerDevice(
  credential: ExecutionCredential,
  devices: DeviceInfo[],
  { platform, deviceId }: DesignCaptureStartRequest,
  signal: AbortSignal,
): Promise<string> {
  // Awaited before the list is read, or a phone that was just plugged in could be absent from it.
  await postDeviceInventory(credential, normalizeDeviceInventory(devices), signal);
  const response = await fetchAsAgent(credential, 'agents/devices', {
    method: 'GET',
    timeoutMs: requestLimitMs,
    signal,
  });
  // A device key alone is not enough: the entry must also belong to this agent, be of the same
  // platform and be ready.
  const Wanted = z.object({
    id: z.string(),
    agentId: z.literal(credential.agentId),
    deviceKey: z.literal(deviceId),
    platform: z.literal(platform),
    status: z.literal('READY'),
  });
  // Entries are parsed one by one, so a single odd one is passed over instead of spoiling the
  // list. A body that is no array counts as an empty list and ends as DEVICE_UNAVAILABLE.
  const { data: known = [] } = z.array(z.unknown()).safeParse(await readData(response));
  const device = known.map((entry) => Wanted.safeParse(entry).data).find(Boolean);
  if (response.status !== 200 || !device) throw new DesignCaptureError('DEVICE_UNAVAILABLE');
  return device.id;
}
