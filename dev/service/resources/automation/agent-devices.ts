import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { get, post, type Route } from '../../core/routes.ts';
import type { AgentDevice } from '../../records/agents.ts';

const path = '/api/mobile-automation/agents/devices';
const mostDevices = 500;

const Device = z.object({
  deviceKey: z.string().regex(/^\S{1,200}$/),
  platform: z.enum(['ANDROID', 'IOS']),
  status: z.enum(['READY', 'BUSY', 'DISCONNECTED', 'UNAUTHORIZED']),
  isRealDevice: z.boolean(),
  model: z.string().optional(),
  platformVersion: z.string().optional(),
});

const Inventory = z.object({
  devices: z
    .array(Device)
    .max(50)
    .refine((devices) => new Set(devices.map((device) => device.deviceKey)).size === devices.length),
});

export const agentDeviceRoutes: Route[] = [
  /** Replaces what is known of the computer's devices. Each keeps its id; those not reported are disconnected. */
  post(
    path,
    { caller: 'agent', body: Inventory, invalid: 'api.error.mobileAgent.deviceInputInvalid' },
    ({ agent, body, db }) => {
      const known = db.agentDevices.where({ agentId: agent.id }).all();
      for (const device of known) {
        const isReported = body.devices.some(({ deviceKey }) => deviceKey === device.deviceKey);
        if (!isReported) db.agentDevices.change(device, { status: 'DISCONNECTED' });
      }
      const devices = body.devices.map((reported) => {
        const device = known.find(({ deviceKey }) => deviceKey === reported.deviceKey);
        if (!device) return db.agentDevices.add({ ...reported, agentId: agent.id, activeAttemptId: null });
        if (device.platform !== reported.platform) refuse(409, 'api.error.mobileAgent.deviceConflict');
        return db.agentDevices.change(device, reported);
      });
      return { agentId: agent.id, deviceCount: devices.length, devices: devices.map(shownDevice) };
    },
  ),

  /** Devices that a revoked computer reported are no longer anybody's, unless somebody asks for that very one. */
  get(
    path,
    { caller: 'either', query: z.object({ agentId: Id.optional() }) },
    ({ user, agent, query, db }) => {
      const id = agent?.id ?? query.agentId;
      const own = db.agents.where({ userId: user.id, ...(id ? { id } : { revoked: false }) }).values('id');
      return db.agentDevices.where({ agentId: own }).slice(0, mostDevices).map(shownDevice);
    },
  ),
];

/** A computer reports what it sees; only here is it known that a run holds the device. */
function shownDevice(device: AgentDevice): AgentDevice {
  const isHeld = device.activeAttemptId !== null && device.status === 'READY';
  return isHeld ? { ...device, status: 'BUSY' } : device;
}
