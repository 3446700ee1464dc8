/*
 * Brings a run back after its computer broke down, in two steps. `exploration-recovery` opens a
 * new epoch, puts the run back to `PREPARING` with a fresh hold and notes the command's reference
 * in `recoveryRef`. `resume-runtime` then needs that reference and the new version and epoch, and
 * hands out the reservation from which the run continues.
 */
import {
  ExplorationResumeCommand,
  ExplorationResumeReceipt,
  ResumeReservationCommand,
  ResumeReservationReply,
} from '../../../../../shared/contracts/discovery/discovery-resume.ts';
import type { Route } from '../../../core/routes.ts';
import { mustBeProven } from './models.ts';
import { mustBeFree, reservedHold } from './phone-hold.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { reservationOf } from './reservations.ts';
import { agentStep, onlyOnce } from './run-routes.ts';
import { activeTime, beginEpoch, currentFields, mustBe, mustStandAt, remainingTime } from './run-state.ts';

/** How a computer takes its run up again after it broke down. */
export const resumeRoutes: Route[] = [
  agentStep('exploration-recovery', ExplorationResumeCommand, ExplorationResumeReceipt, (call) => {
    const { run, body, db, clock } = call;
    const { commandRef } = body;
    // The checks sit inside the work on purpose. The first success moves version and epoch, so a
    // repeat of the same command would fail `mustStandAt` if it were checked before the receipt is
    // looked up.
    return onlyOnce(call, run, `recovery ${commandRef}`, body, () => {
      mustStandAt(run, body);
      mustBe(run, 'PREPARING', 'EXPLORING');
      mustBeFree(call, run.deviceId, run);
      // Nobody will ever tell what came of the dead session's last action.
      const open = db.discoveryTransitions.where({ runId: run.id, phase: 'DISPATCHING' }).all();
      // Transitions marked `UNKNOWN` stay in the table and still count against the action limit in
      // `runtime`.
      for (const transition of open) db.discoveryTransitions.change(transition, { phase: 'UNKNOWN' });
      // Time up to now is booked against the old hold before the new one replaces it, so the
      // silent stretch after the old hold ran out is not charged.
      const resumed = beginEpoch(call, run, 'EXPLORATION_RECOVERED', {
        status: 'PREPARING',
        hold: reservedHold(call),
        recoveryRef: commandRef,
      });
      return {
        runId: run.id,
        projectId: run.projectId,
        commandRef,
        originalRunVersion: run.version,
        originalExecutionEpoch: run.executionEpoch,
        acceptedRunVersion: resumed.version,
        executionEpoch: resumed.executionEpoch,
        activeMs: activeTime(resumed, clock.now()),
        remainingActiveMs: remainingTime(resumed, clock.now()),
        status: 'PREPARING',
        ...currentFields(resumed),
      };
    });
  }),

  agentStep('resume-runtime', ResumeReservationCommand, ResumeReservationReply, (call) => {
    const { run, body, db, clock } = call;
    const { commandRef, selectedModel, probeId, purpose, interactionRef } = body;
    // Each recovery overwrites `recoveryRef`, so a computer holding the reference of an earlier
    // recovery is turned away.
    if (run.recoveryRef !== commandRef) refuseDiscovery('LEASE_LOST');
    mustStandAt(run, body);
    mustBe(run, 'PREPARING');
    // The model was fixed at the start and is part of the configuration hash, so a recovery cannot
    // switch it.
    if (selectedModel !== run.selectedModel) refuseDiscovery('MODEL_UNSUPPORTED');
    mustBeProven(db, clock, { projectId: run.projectId, userId: run.userId, model: selectedModel, probeId });
    // Nothing is stored by this step, so it needs no receipt and can be asked again while the run
    // stands still. A run with no time left is given 1 ms rather than 0.
    return {
      commandRef,
      reservation: reservationOf(call, run, false),
      remainingActiveMs: Math.max(1, remainingTime(run, clock.now())),
      ...(purpose && { purpose, interactionRef }),
    };
  }),
];
