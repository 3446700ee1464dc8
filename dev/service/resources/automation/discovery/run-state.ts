/*
 * Moves a run from state to state and reads it out. `tell` adds an event, `advance` also raises
 * the version, and `beginEpoch` raises version and epoch; each builds on the one before. Callers
 * send back the version and epoch they last saw, and `mustStandAt` refuses them once the run has
 * moved on. Time spent exploring is kept as a booked sum plus an open stretch, which `activeTime`
 * adds up.
 */
import {
  type DiscoveryRunStatus,
  isFinalStatus,
} from '../../../../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../../../../../shared/contracts/discovery/discovery-limits.ts';
import { DiscoveryRunSummary } from '../../../../../shared/contracts/discovery/discovery-run.ts';
import type { RunFence } from '../../../../../shared/contracts/discovery/run-fence.ts';
import type { ServiceContext } from '../../../core/service-context.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import { refuseDiscovery } from './refuse-discovery.ts';

export type RunStore = Pick<ServiceContext, 'db' | 'clock'>;

export const isOver = ({ status }: { status: DiscoveryRunStatus }) => isFinalStatus(status);

/** Notes an event, which moves nothing else. */
export function tell({ db }: RunStore, run: DiscoveryRun, eventType: string): DiscoveryRun {
  const sequence = run.lastEventSequence + 1;
  db.discoveryEvents.add({ runId: run.id, sequence, eventType });
  return db.discoveryRuns.change(run, { lastEventSequence: sequence });
}

/** Accepts a write: nobody who knew the run as it was before can write any more. */
export function advance(
  context: RunStore,
  run: DiscoveryRun,
  eventType: string,
  changes: Partial<DiscoveryRun> = {},
): DiscoveryRun {
  const isExploring = (changes.status ?? run.status) === 'EXPLORING';
  const hasEnded = isOver({ status: changes.status ?? run.status });
  // Books the open stretch into `activeMs` and restarts `activeSince` in the same write; otherwise
  // a run that stays `EXPLORING` would count that stretch twice. `changes` comes last and wins
  // over these values.
  const moved = context.db.discoveryRuns.change(run, {
    version: run.version + 1,
    activeMs: activeTime(run, context.clock.now()),
    activeSince: isExploring ? context.clock.iso() : null,
    completedAt: hasEnded ? context.clock.iso() : null,
    ...changes,
  });
  // The returned record carries the new version and sequence. Callers still read the original
  // numbers from the `run` they passed in.
  return tell(context, moved, eventType);
}

/** As `advance`, and ends what the run's former epoch allowed: its session, its question, its evidence. */
export function beginEpoch(
  context: RunStore,
  run: DiscoveryRun,
  eventType: string,
  changes: Partial<DiscoveryRun>,
): DiscoveryRun {
  return advance(context, run, eventType, { executionEpoch: run.executionEpoch + 1, ...changes });
}

/** The time spent exploring. After a computer fell silent it counts no further than its hold on the phone. */
export function activeTime({ activeMs, activeSince, hold }: DiscoveryRun, now: number): number {
  if (!activeSince) return activeMs;
  // With 60 s booked, a stretch begun at 12:00:00 and a hold until 12:00:30, the sum at 12:05:00
  // is 90 s, not 360 s. Without a hold the stretch counts as zero.
  const end = Math.min(now, Date.parse(hold?.until ?? activeSince));
  const stretch = Math.max(0, end - Date.parse(activeSince));
  // The cap keeps `remainingTime` from falling below zero.
  return Math.min(DISCOVERY_LIMITS.activeMs, activeMs + stretch);
}

export const remainingTime = (run: DiscoveryRun, now: number) =>
  DISCOVERY_LIMITS.activeMs - activeTime(run, now);

/**
 * Both numbers must match. The version catches any accepted write in between, the epoch a session
 * whose time is over.
 */
export function mustStandAt(run: DiscoveryRun, fence: RunFence): void {
  const stands = run.version === fence.expectedRunVersion && run.executionEpoch === fence.executionEpoch;
  if (!stands) refuseDiscovery('VERSION_CONFLICT');
}

export function mustBe(run: DiscoveryRun, ...statuses: DiscoveryRunStatus[]): void {
  if (!statuses.includes(run.status)) refuseDiscovery('VERSION_CONFLICT');
}

/** The run as it is now, as every acknowledgement ends with it. */
export const currentFields = (run: DiscoveryRun) => ({
  currentRunVersion: run.version,
  currentExecutionEpoch: run.executionEpoch,
  currentStatus: run.status,
  replayed: false,
});

/**
 * Builds the view of a run for one reader. Counts are taken from the tables at each call, and
 * active time runs up to now. A pending question is shown to the owner alone; other members get
 * null.
 */
export function summaryOf({ db, clock }: RunStore, run: DiscoveryRun, userId: string): DiscoveryRunSummary {
  const ofRun = { runId: run.id };
  const isOwner = run.userId === userId;
  // Used twice below: 7 decision calls and 2 asset calls give 9 `modelCalls`.
  const decisionCalls = db.decidedSteps.where(ofRun).count();
  return DiscoveryRunSummary.parse({
    runId: run.id,
    projectId: run.projectId,
    serverTime: clock.iso(),
    version: run.version,
    executionEpoch: run.executionEpoch,
    status: run.status,
    lastEventSequence: run.lastEventSequence,
    isOwner,
    selectedModel: run.selectedModel,
    platform: run.platform,
    packageSnapshot: run.packageSnapshot,
    counts: {
      screens: db.observedScreens.where(ofRun).values('place').length,
      actions: db.discoveryTransitions.where(ofRun).count(),
      modelCalls: decisionCalls + run.assetCalls,
      decisionCalls,
      assetCalls: run.assetCalls,
      activeMs: activeTime(run, clock.now()),
    },
    createdAt: run.createdAt,
    completedAt: run.completedAt,
    completionReason: run.completionReason,
    errorCode: run.errorCode,
    interaction: isOwner ? run.interaction : null,
  });
}
