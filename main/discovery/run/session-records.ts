import { z } from 'zod';
import {
  type DiscoveryErrorCode,
  type DiscoveryOutcome,
  DiscoveryPlatform,
} from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import { PromptVersion } from '../../../shared/contracts/discovery/discovery-reservation.ts';
import { ActiveTime, DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import {
  PackageName,
  ProbeId,
  UnboundedPackageName,
} from '../../../shared/contracts/discovery/discovery-selection.ts';
import { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { boundedText, Language, ScopeId, Sha256Hex, Version } from '../../../shared/contracts/primitives.ts';

/** What names a run and its app, and stays as it is while the run lasts. */
export const runIdentityFields = [
  'runId',
  'projectId',
  'agentId',
  'deviceKeySnapshot',
  'packageSnapshot',
  'platform',
] as const;

/** The greatest number that an observation can have. */
export const greatestSequence = 2_147_483_647;

/** The run that this computer may drive, at the position at which it was reserved. */
export const RuntimeReservation = z.strictObject({
  ...RunFence.shape,
  runId: ScopeId,
  projectId: boundedText(200),
  agentId: boundedText(200),
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: PackageName,
});
export type RuntimeReservation = z.infer<typeof RuntimeReservation>;

/** What a session explores with. */
export const SessionSelection = z.strictObject({
  runId: ScopeId,
  projectId: ScopeId,
  agentId: ScopeId,
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: boundedText(200),
  selectedModel: boundedText(200),
  configurationHash: Sha256Hex,
  promptVersion: PromptVersion,
  probeId: ProbeId,
  locale: Language,
});
export type SessionSelection = z.infer<typeof SessionSelection>;

/** What one segment of the exploration begins with. */
export const ExplorationSelection = z.strictObject({
  projectId: ScopeId,
  runId: ScopeId,
  agentId: ScopeId,
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: UnboundedPackageName,
  executionEpoch: Version,
  probeId: ProbeId,
  locale: Language,
  /** The segment's first observation takes the next. */
  lastObservationSequence: z
    .int()
    .min(0)
    .max(greatestSequence - 1),
  remainingActions: z.int().min(0).max(DISCOVERY_LIMITS.actions),
  remainingActiveMs: ActiveTime.min(1),
});
export type ExplorationSelection = z.infer<typeof ExplorationSelection>;

const FinalizingRun = DiscoveryRunSummary.refine(({ status }) => status === 'FINALIZING');

/** Says that the service goes on with the run: what was explored becomes designs and test cases. */
export const FinalizingHandOver = z.strictObject({ run: FinalizingRun });
export type FinalizingHandOver = z.infer<typeof FinalizingHandOver>;

/** How a run has ended on this computer, or that its results are to be made now. */
export type SessionOutcome =
  | {
      outcome: DiscoveryOutcome;
      /** Whether the service knows that nothing of the run is left on the device. */
      cleanupConfirmed: boolean;
      errorCode: DiscoveryErrorCode | null;
    }
  | {
      outcome: 'FINALIZING';
      cleanupConfirmed: false;
      errorCode: null;
      nativeCleanupConfirmed: true;
      finalizingRun: DiscoveryRunSummary;
    };

export const finalizing = (finalizingRun: DiscoveryRunSummary): SessionOutcome => ({
  outcome: 'FINALIZING',
  cleanupConfirmed: false,
  nativeCleanupConfirmed: true,
  errorCode: null,
  finalizingRun,
});
