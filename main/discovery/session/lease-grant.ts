import type { LeaseHeartbeatReply } from '../../../shared/contracts/discovery/discovery-runtime.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';

/** The lease counts as over a little before the service ends it. */
const safetyMs = 1000;

/** What the service has granted with one renewal. Its times are this computer's, which no change of the clock touches. */
export type LeaseGrant = {
  fence: RunFence;
  runStatus: LeaseHeartbeatReply['status'];
  endsAt: number;
  /** When the run's time to explore is used up. */
  activeUntil: number;
};

export function readGrant(reply: LeaseHeartbeatReply, fence: RunFence, askedAt: number): LeaseGrant {
  // Only the service's own two times are compared: this computer's clock may be wrong.
  const leaseMs = Date.parse(reply.leaseExpiresAt) - Date.parse(reply.serverTime);
  return {
    fence,
    runStatus: reply.status,
    endsAt: askedAt + leaseMs - safetyMs,
    activeUntil: askedAt + (reply.remainingActiveMs ?? Number.POSITIVE_INFINITY),
  };
}
