/*
 * Serves the session that drives a phone: it renews its hold through `lease`, moves the run
 * through `checkpoint` and asks through `runtime` how much it may still do. A run goes from
 * `PREPARING` to `EXPLORING` on activation, and from there to `FINALIZING` or `FAILED`. Each step
 * first checks version and epoch, and checkpoint and budget also need the lease token of the
 * current hold.
 */
import { DISCOVERY_LIMITS } from '../../../../../shared/contracts/discovery/discovery-limits.ts';
import {
  LeaseHeartbeatReply,
  LeaseHeartbeatRequest,
  RuntimeBudget,
  RuntimeBudgetRequest,
} from '../../../../../shared/contracts/discovery/discovery-runtime.ts';
import {
  CheckpointCommand,
  CheckpointReceipt,
} from '../../../../../shared/contracts/discovery/exploring/discovery-checkpoint.ts';
import type { Route } from '../../../core/routes.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import { mustHold, renewHold } from './phone-hold.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { agentStep, onlyOnce } from './run-routes.ts';
import {
  activeTime,
  advance,
  beginEpoch,
  currentFields,
  mustBe,
  mustStandAt,
  type RunStore,
  remainingTime,
} from './run-state.ts';

/** How a session of the desktop holds a run, begins to explore and ends it. */
export const sessionRoutes: Route[] = [
  agentStep('lease', LeaseHeartbeatRequest, LeaseHeartbeatReply, (call) => {
    const { run, body, clock } = call;
    if (body.projectId !== run.projectId) refuseDiscovery('FORBIDDEN');
    mustStandAt(run, body);
    mustBe(run, 'PREPARING', 'EXPLORING', 'WAITING_USER');
    const { leaseToken, agentSequence } = body;
    // Must be worked out before `renewHold`, while the run still shows the token and sequence of
    // the last heartbeat.
    const replayed = run.hold?.token === leaseToken && run.hold.agentSequence === agentSequence;
    const held = renewHold(call, run, body);
    const serverTime = clock.iso();
    // The remaining time is measured on the renewed record, because `activeTime` counts no further
    // than the end of the hold.
    return {
      runId: run.id,
      agentSequence,
      serverTime,
      leaseExpiresAt: held.hold?.until ?? serverTime,
      replayed,
      status: run.status as 'PREPARING' | 'EXPLORING' | 'WAITING_USER',
      remainingActiveMs: remainingTime(held, clock.now()),
    };
  }),

  agentStep('checkpoint', CheckpointCommand, CheckpointReceipt, (call) => {
    const { run, body, clock } = call;
    // Fence and lease are checked inside the work, so a repeated checkpoint still gets its answer
    // after its own first run moved the version or the lease has gone.
    return onlyOnce(call, run, `checkpoint ${body.commandRef}`, body, () => {
      mustStandAt(run, body);
      mustHold(call, run, body.leaseToken);
      const moved = follow(call, run, body);
      // On a repeat, `status` stays what this command led to, while `currentStatus` shows where
      // the run is now.
      return {
        commandRef: body.commandRef,
        command: body.command,
        originalRunVersion: run.version,
        acceptedRunVersion: moved.version,
        executionEpoch: moved.executionEpoch,
        status: moved.status,
        activeMs: activeTime(moved, clock.now()),
        remainingActiveMs: remainingTime(moved, clock.now()),
        ...currentFields(moved),
      };
    });
  }),

  agentStep('runtime', RuntimeBudgetRequest, RuntimeBudget, (call) => {
    const { run, body, db, clock, explorer } = call;
    mustStandAt(run, body);
    mustHold(call, run, body.leaseToken);
    mustBe(run, 'EXPLORING');
    const ofRun = { runId: run.id };
    const remainingActiveMs = remainingTime(run, clock.now());
    const lastObservationSequence = db.observedScreens.where(ofRun).highest('sequence');
    // Counts transitions in every phase, including those whose outcome stayed unknown.
    const actions = db.discoveryTransitions.where(ofRun).count();
    // Any one of the three limits is enough to end the exploration. The action limit is not among
    // them; it is reported separately as `remainingActions`.
    const hasSeenAll =
      db.observedScreens.where(ofRun).values('place').length >= DISCOVERY_LIMITS.screens ||
      db.decidedSteps.where(ofRun).count() >= DISCOVERY_LIMITS.decisionCalls ||
      lastObservationSequence >= DISCOVERY_LIMITS.observations;
    // `remainingActions` stops at zero: with a limit of 40 and 43 transitions it is 0, not -3. The
    // limit flag tests the unclamped time, since the reported one never falls below 1.
    return {
      runId: run.id,
      projectId: run.projectId,
      agentId: run.agentId,
      expectedRunVersion: run.version,
      executionEpoch: run.executionEpoch,
      status: 'EXPLORING' as const,
      serverTime: clock.iso(),
      deviceKeySnapshot: run.deviceKeySnapshot,
      platform: run.platform,
      packageSnapshot: run.packageSnapshot,
      selectedModel: run.selectedModel,
      configurationHash: run.configurationHash,
      contractVersion: '1' as const,
      promptVersion: run.promptVersion,
      lastObservationSequence,
      remainingActions: Math.max(0, explorer.actionLimit - actions),
      // No time at all is no valid budget; the flag ends the exploration.
      remainingActiveMs: Math.max(1, remainingActiveMs),
      explorationLimitReached: hasSeenAll || remainingActiveMs === 0,
    };
  }),
];

/**
 * Applies one checkpoint command to the run and returns the moved record. Activation needs
 * `PREPARING`; failing and finishing both need `EXPLORING`, so a run cannot be finished before it
 * was activated.
 */
function follow(site: RunStore, run: DiscoveryRun, command: CheckpointCommand): DiscoveryRun {
  if (command.command === 'ACTIVATE') {
    mustBe(run, 'PREPARING');
    // The change to `EXPLORING` makes `advance` set `activeSince`, which starts the clock.
    return advance(site, run, 'EXPLORATION_STARTED', { status: 'EXPLORING' });
  }
  mustBe(run, 'EXPLORING');
  if (command.command === 'FAIL') {
    const { errorCode } = command;
    // A failure opens a new epoch, so the session cannot send further commands under the old one.
    return beginEpoch(site, run, 'RUN_FAILED', { status: 'FAILED', completionReason: 'ERROR', errorCode });
  }
  // Finishing keeps the epoch and raises only the version, so the same session can go on to
  // settle. Leaving `EXPLORING` also stops the clock.
  return advance(site, run, 'EXPLORATION_FINISHED', {
    status: 'FINALIZING',
    finishReason: finishReasonOf(site, run, command.requestRef),
  });
}

/**
 * Works out why the exploration ended. No `requestRef` means that no decision of the model ended
 * it, which counts as a limit.
 */
function finishReasonOf({ db }: RunStore, run: DiscoveryRun, requestRef: string | null) {
  if (requestRef === null) return 'LIMIT_REACHED';
  const step = db.decidedSteps.where({ runId: run.id, requestRef }).first();
  // A reference to an unknown step, or to one whose decision holds no completion, cannot finish
  // the run.
  const completion = step?.decision.completion ?? refuseDiscovery('VERSION_CONFLICT');
  // Any completion reason other than `LIMIT_REACHED` is recorded as `EXPLORATION_COMPLETE`.
  return completion.reason === 'LIMIT_REACHED' ? 'LIMIT_REACHED' : 'EXPLORATION_COMPLETE';
}
