/*
 * Covers the exchange while a run is active: heartbeats that extend its lease on the device, and
 * the budget it may still spend. Both requests carry the run fence and the lease token. The
 * heartbeat reply is also checked for a lease that is still open and not too long.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, LeaseToken, ScopeId, SequenceNumber, Sha256Hex, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DISCOVERY_CONTRACT_VERSION } from './discovery-capabilities.ts';
import { DiscoveryPlatform } from './discovery-codes.ts';
import { DISCOVERY_LIMITS } from './discovery-limits.ts';
import { PromptVersion } from './discovery-reservation.ts';
import { ActiveTime } from './discovery-run.ts';
import { UnboundedPackageName } from './discovery-selection.ts';
import { RunFence } from './run-fence.ts';

/** Keeps the run's hold on its device. */
export const LeaseHeartbeatRequest = z.strictObject({
  projectId: boundedText(200),
  ...RunFence.shape,
  /** Numbers the heartbeats; the reply repeats it. */
  agentSequence: Version,
  leaseToken: LeaseToken,
});
export type LeaseHeartbeatRequest = z.infer<typeof LeaseHeartbeatRequest>;

/**
 * Upper bound for a lease, counted from the server's time in the same reply.
 */
const longestLeaseMs = 45_000;

export const LeaseHeartbeatReply = z
  .strictObject({
    runId: boundedText(200),
    agentSequence: Version,
    leaseExpiresAt: DateTime,
    serverTime: DateTime,
    replayed: z.boolean(),
    status: z.enum(['PREPARING', 'EXPLORING', 'WAITING_USER']).optional(),
    remainingActiveMs: ActiveTime.optional(),
  })
  .check(
    rule(({ leaseExpiresAt, serverTime }) => {
      // Both times come from the reply, so the local clock plays no part.
      const leaseMs = Date.parse(leaseExpiresAt) - Date.parse(serverTime);
      // A lease of 30,000 ms passes; 0 and 45,001 are refused. An unreadable date gives NaN, which
      // fails both comparisons.
      return leaseMs > 0 && leaseMs <= longestLeaseMs;
    }),
  );
export type LeaseHeartbeatReply = z.infer<typeof LeaseHeartbeatReply>;

export const RuntimeBudgetRequest = z.strictObject({ ...RunFence.shape, leaseToken: LeaseToken });
export type RuntimeBudgetRequest = z.infer<typeof RuntimeBudgetRequest>;

/** What a run is and how much it may still do while it explores. */
export const RuntimeBudget = z.strictObject({
  runId: ScopeId,
  projectId: ScopeId,
  agentId: ScopeId,
  ...RunFence.shape,
  status: z.literal('EXPLORING'),
  serverTime: DateTime,
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: UnboundedPackageName,
  selectedModel: boundedText(200),
  configurationHash: Sha256Hex,
  contractVersion: z.literal(DISCOVERY_CONTRACT_VERSION),
  promptVersion: PromptVersion,
  lastObservationSequence: SequenceNumber,
  remainingActions: z.int().min(0).max(DISCOVERY_LIMITS.actions),
  remainingActiveMs: ActiveTime.min(1),
  explorationLimitReached: z.boolean(),
});
/**
 * The actions left may be 0, but at least 1 ms of active time has to remain.
 */
export type RuntimeBudget = z.infer<typeof RuntimeBudget>;
