/*
 * Describes the operations on a left run that the controller and `Reconciliation` are given.
 * Resuming and cancelling yield a `SessionOutcome` for `CurrentRun.conclude` to judge, whereas the
 * last two ask without taking the run up.
 */
import type {
  CancelIntent,
  DiscoveryExplorationResumeRequest,
  DiscoveryResumeRequest,
  WaitingResumeRequest,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { DiscoveryOwnerRecord, OpenRunRecord } from '../journals/owner-record.ts';
import type { ResumeHooks, RunHooks } from '../run/run-hooks.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { FinishedRun } from './current-run.ts';

/** What can be done about a run that an earlier launch of the application has left behind. */
export type DiscoveryRecovery = {
  resumeExploration(
    record: OpenRunRecord,
    request: DiscoveryExplorationResumeRequest,
    signal: AbortSignal,
    hooks: ResumeHooks,
  ): Promise<SessionOutcome>;
  resumeWaiting(
    record: OpenRunRecord,
    request: WaitingResumeRequest,
    signal: AbortSignal,
    hooks: ResumeHooks,
  ): Promise<SessionOutcome>;
  resumeAssets(
    record: OpenRunRecord,
    request: DiscoveryResumeRequest,
    signal: AbortSignal,
    hooks: RunHooks,
  ): Promise<SessionOutcome>;
  cancel(
    record: OpenRunRecord,
    intent: CancelIntent,
    locale: Language,
    signal: AbortSignal,
  ): Promise<SessionOutcome>;
  /**
   * Accepts a record that has no run id yet. On null the id stays unknown.
   */
  lookupRun(record: DiscoveryOwnerRecord, signal: AbortSignal): Promise<string | null>;
  /**
   * Null leaves the run in recovery; anything else goes to `CurrentRun.finish`.
   */
  verifyCleanup(record: OpenRunRecord, signal: AbortSignal): Promise<FinishedRun | null>;
};
