import { z } from 'zod';
import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import { MobileScenario } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import { isDistinct } from '../../../../shared/contracts/record-rule.ts';

/** A run that the server has given to this computer. */
const ClaimedJob = z.object({
  claimed: z.literal(true),
  runId: ScopeId,
  attemptId: ScopeId,
  projectId: ScopeId,
  /** Sent with every message about the attempt, so that the server can ignore a computer that no longer holds it. */
  fencingToken: z.int().positive(),
  scenario: z.unknown(),
});
export type ClaimedJob = z.infer<typeof ClaimedJob>;

export const ClaimReply = z.discriminatedUnion('claimed', [
  ClaimedJob,
  z.object({ claimed: z.literal(false), reason: z.string().optional() }),
]);
export type ClaimReply = z.infer<typeof ClaimReply>;

/**
 * The scenario of a claimed run, or undefined if no device could carry it out. Steps that share an id are refused too,
 * as their events could not be told apart.
 */
export function readScenario({ scenario, runId, attemptId }: ClaimedJob): MobileScenario | undefined {
  const content = typeof scenario === 'object' ? scenario : undefined;
  const { data } = MobileScenario.safeParse({ ...content, runId, attemptId });
  return data && isDistinct(data.steps.map(({ id }) => id)) ? data : undefined;
}

/** What comes of a run without a usable scenario: its device was never touched. */
export function refuseScenario({ runId, attemptId }: ClaimedJob): ExecutionResult {
  const now = Date.now();
  return {
    runId,
    attemptId,
    status: 'ERROR',
    overallVerdict: 'BLOCKED',
    totalSteps: 0,
    passedSteps: 0,
    failedSteps: 0,
    blockedSteps: 0,
    events: [],
    startedAt: now,
    completedAt: now,
    totalDurationMs: 0,
    errorMessage: 'INVALID_MOBILE_SCENARIO',
    sessionCleanupConfirmed: true,
  };
}
