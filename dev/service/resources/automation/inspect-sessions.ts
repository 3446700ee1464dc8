/*
 * Lends a device to its owner for manual inspection through a lease of two minutes. A user with
 * the write right opens the lease, and from then on the agent named in it reads, renews and
 * releases it by its id. A device gets a lease only while it has no active attempt, no exploration
 * and no other running lease. Expiry is judged by comparing expiresAt with the clock on each call,
 * so a lapsed record may stay stored until the next opening clears it away.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { Agent, InspectLease } from '../../records/agents.ts';
import type { Records } from '../../records/records.ts';
import { explorationOn } from './discovery/phone-hold.ts';

const path = '/api/mobile-automation/inspect-sessions';
const invalid = 'api.error.mobileAgent.deviceInputInvalid';

const Duration = z.object({ durationMinutes: z.literal(2) });
const Wanted = Duration.partial().extend({ projectId: Id, agentId: Id, deviceId: Id });

/**
 * The same two minutes that Duration demands, in milliseconds; the two have to change together.
 */
const duration = 120_000;

export const inspectSessionRoutes: Route[] = [
  post(path, { right: 'write', body: Wanted, invalid }, ({ project, user, body, db, clock }) => {
    const { agentId, deviceId } = body;
    const isOwn = db.agents.find(agentId)?.userId === user.id;
    const device = db.agentDevices.where({ id: deviceId, agentId }).first();
    if (!isOwn || !device) return refuse(404, 'api.error.notFound');
    if (device.activeAttemptId || explorationOn({ db, clock }, deviceId)) {
      refuse(409, 'api.error.mobileAgent.deviceConflict');
    }
    for (const lease of db.inspectLeases.where({ deviceId }).all()) {
      // A lease that ends exactly now counts as lapsed. Lapsed ones are removed here, so the new
      // lease is the only one left for the device.
      if (Date.parse(lease.expiresAt) > clock.now()) refuse(409, 'api.error.mobileAgent.deviceConflict');
      db.inspectLeases.remove(lease);
    }
    const expiresAt = clock.iso(duration);
    return db.inspectLeases.add({ projectId: project.id, agentId, deviceId, userId: user.id, expiresAt });
  }),

  get(`${path}/:leaseId`, { caller: 'agent' }, ({ agent, params, db, clock }) => {
    const session = runningLeaseOf(db, agent, params.leaseId, clock.now());
    return { session, commandAllowed: true };
  }),

  patch(`${path}/:leaseId`, { caller: 'agent', body: Duration, invalid }, ({ agent, params, db, clock }) => {
    // Renewal counts from now, not from the old end: with 30 seconds left, the lease then runs for
    // 120 seconds, not 150. A lapsed lease cannot be revived and gives 404.
    const lease = runningLeaseOf(db, agent, params.leaseId, clock.now());
    const session = db.inspectLeases.change(lease, { expiresAt: clock.iso(duration) });
    return { session, commandAllowed: true };
  }),

  del(
    `${path}/:leaseId`,
    { caller: 'agent', body: z.object({ sessionCleanupConfirmed: z.literal(true) }), invalid },
    ({ agent, params, db }) => {
      // Looks the lease up without the time check, so an agent that cleans up late can still
      // release it.
      db.inspectLeases.remove(leaseOf(db, agent, params.leaseId));
      return { released: true };
    },
  ),
];

function leaseOf(db: Records, agent: Agent, id: string): InspectLease {
  const lease = db.inspectLeases.find(id);
  return lease?.agentId === agent.id ? lease : refuse(404, 'api.error.notFound');
}

function runningLeaseOf(db: Records, agent: Agent, id: string, now: number): InspectLease {
  const lease = leaseOf(db, agent, id);
  return Date.parse(lease.expiresAt) > now ? lease : refuse(404, 'api.error.notFound');
}
