/*
 * Defines the summary of a run that other discovery contracts embed, with its counts, its end and
 * its open or answered question. The question is shown only to the run's owner; for anyone else
 * `interaction` has to be null. `ActiveTime` caps exploration time at the budget of one run and is
 * shared with the resume and runtime contracts.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, ScopeId, SequenceNumber, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryPlatform, DiscoveryRunStatus } from './discovery-codes.ts';
import { Interaction } from './discovery-interaction.ts';
import { DISCOVERY_LIMITS } from './discovery-limits.ts';

/**
 * The summary holds null when no reason is given. Its rule does not compare the reason with the
 * status or `completedAt`.
 */
export const DiscoveryCompletionReason = z.enum([
  'EXPLORATION_COMPLETE',
  'LIMIT_REACHED',
  'USER_STOPPED',
  'SKIPPED_BRANCHES',
  'SCREENS_ONLY',
  'GENERATION_FAILED',
  'RECOVERY_REQUIRED',
  'ERROR',
  'USER_CANCELLED',
  'APP_CLOSED',
  'SESSION_ENDED',
]);
export type DiscoveryCompletionReason = z.infer<typeof DiscoveryCompletionReason>;

/** Exploration time in milliseconds, used or left. */
export const ActiveTime = z.int().min(0).max(DISCOVERY_LIMITS.activeMs);

/** A run as the service reports it. */
export const DiscoveryRunSummary = z
  .strictObject({
    runId: ScopeId,
    projectId: ScopeId,
    serverTime: DateTime,
    version: Version,
    executionEpoch: Version,
    status: DiscoveryRunStatus,
    lastEventSequence: SequenceNumber,
    /** Whether the user who asks started the run. */
    isOwner: z.boolean(),
    selectedModel: boundedText(200),
    platform: DiscoveryPlatform.default('ANDROID'),
    packageSnapshot: boundedText(200),
    counts: z.strictObject({
      screens: SequenceNumber,
      actions: SequenceNumber,
      modelCalls: SequenceNumber,
      decisionCalls: SequenceNumber,
      assetCalls: SequenceNumber,
      activeMs: ActiveTime,
    }),
    createdAt: DateTime,
    completedAt: DateTime.nullable(),
    completionReason: DiscoveryCompletionReason.nullable(),
    errorCode: DiscoveryErrorCode.nullable(),
    interaction: Interaction.nullable(),
  })
  .check(rule((run) => run.isOwner || run.interaction === null));
/**
 * `platform` is always set in this type, even if the input left it out, because the type describes
 * the parsed record, after the default has been filled in.
 */
export type DiscoveryRunSummary = z.infer<typeof DiscoveryRunSummary>;
