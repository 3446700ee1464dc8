/*
 * Runs the exchange in which an exploring run is told its next step and reports how it went. A
 * decision is made on the newest observation and stored with an action key and a hash of the
 * command. An action report must name that same key, observation and hash: DISPATCHING asks for
 * permission and creates the transition, and a later phase closes it. Both routes go through
 * onlyOnce and advance the run's version.
 */
import { createHash, randomUUID } from 'node:crypto';
import {
  receiptToActionCommand,
  serializeActionCommand,
} from '../../../../../shared/contracts/discovery/exploring/action-command-text.ts';
import {
  ActionPhaseReport,
  DispatchPermission,
} from '../../../../../shared/contracts/discovery/exploring/discovery-action.ts';
import {
  DecisionReceipt,
  DecisionRequest,
} from '../../../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { Route } from '../../../core/routes.ts';
import type { DiscoveryTransition } from '../../../records/discovery.ts';
import { traceDecision } from './ai-traces.ts';
import { decide } from './explorer/explorer.ts';
import { recall } from './explorer/memory.ts';
import { mustBeProven } from './models.ts';
import { mustExplore } from './observations.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { type AgentCall, agentStep, onlyOnce } from './run-routes.ts';
import { advance } from './run-state.ts';

/** What the AI wants next, and what came of it on the device. */
export const decisionRoutes: Route[] = [
  agentStep('decisions', DecisionRequest, DecisionReceipt, (call) => {
    const { run, body, db, clock, explorer } = call;
    const { requestRef, observationRef, executionEpoch, probeId, locale } = body;
    return onlyOnce(call, run, `decision ${requestRef}`, body, () => {
      mustExplore(call);
      const { projectId, userId, selectedModel } = run;
      mustBeProven(db, clock, { projectId, userId, model: selectedModel, probeId });
      const ofRun = { runId: run.id };
      // A decision is valid only for the newest screen. If the run has reached sequence 5, a
      // request about 4 is refused as stale, and so is an unknown observationRef.
      const last = db.observedScreens.where(ofRun).highest('sequence');
      const here = db.observedScreens.where({ ...ofRun, observationRef }).first();
      if (here?.sequence !== last) return refuseDiscovery('STALE_OBSERVATION');

      const thought = decide(recall(db, run, here), locale, explorer);
      const decision = {
        schemaVersion: '1',
        requestRef,
        observationRef,
        executionEpoch,
        ...thought,
      } as const;
      // Comes before the receipt, which has to carry the version that this step brings about.
      const { version } = advance(call, run, 'STEP_DECIDED');
      const receipt: DecisionReceipt = {
        requestRef,
        observationRef,
        executionEpoch,
        status: 'SUCCEEDED',
        acceptedRunVersion: version,
        currentRunVersion: version,
        decision,
        actionKey: decision.kind === 'ACTION' ? `action_${randomUUID()}` : null,
        safeErrorCode: null,
        replayed: false,
      };
      const { actionKey } = receipt;
      // Hashed from the finished receipt, because the command is derived from it, new action key
      // included. Without an action the key is null and the hash stays null.
      const actionHash = actionKey && hashOf(receipt);
      // This record is what noteAction later compares a report with.
      db.decidedSteps.add({ ...ofRun, requestRef, observationRef, actionKey, actionHash, decision });
      traceDecision(call, run, here, decision);
      return receipt;
    });
  }),

  agentStep('actions', ActionPhaseReport, DispatchPermission, (call) => {
    const { run, body } = call;
    // The phase is part of the key, since one action reports more than once: first DISPATCHING,
    // then its outcome.
    return onlyOnce(call, run, `action ${body.actionKey} ${body.phase}`, body, () => {
      mustExplore(call);
      const transition = noteAction(call);
      const { version } = advance(call, run, `ACTION_${body.phase}`);
      // The lease token is taken out so that it is not sent back with the rest of the report.
      const { expectedRunVersion, leaseToken: _, ...report } = body;
      return {
        ...report,
        transitionRef: transition.id,
        originalRunVersion: expectedRunVersion,
        acceptedRunVersion: version,
        currentRunVersion: version,
        replayed: false,
        dispatchGranted: body.phase === 'DISPATCHING',
      };
    });
  }),
];

const hashOf = (receipt: DecisionReceipt) =>
  createHash('sha256')
    .update(serializeActionCommand(receiptToActionCommand(receipt)))
    .digest('hex');

/** An action is allowed once, and only as it was decided; later reports tell what came of it. */
function noteAction({ run, body, db, explorer }: AgentCall<ActionPhaseReport>): DiscoveryTransition {
  // A transition goes from none to DISPATCHING to one final phase, and each further report on it
  // is refused.
  const { actionKey, observationRef, actionHash, phase, afterObservationRef } = body;
  const ofRun = { runId: run.id };
  const step = db.decidedSteps.where({ ...ofRun, actionKey }).first();
  // A key that was never decided in this run fails here too, as there is no step to match the
  // observation.
  if (step?.observationRef !== observationRef || step.actionHash !== actionHash) {
    refuseDiscovery('INPUT_INVALID');
  }
  const known = db.discoveryTransitions.where({ ...ofRun, actionKey }).first();
  if (phase === 'DISPATCHING') {
    // A second DISPATCHING for the same key would allow the same action twice.
    if (known) refuseDiscovery('VERSION_CONFLICT');
    // Counts the transitions that exist already: with an actionLimit of 10, the tenth is granted
    // at a count of 9 and the eleventh refused. The outcome of the last one can still be reported,
    // as only dispatching is limited.
    if (db.discoveryTransitions.where(ofRun).count() >= explorer.actionLimit)
      refuseDiscovery('QUOTA_EXCEEDED');
    return db.discoveryTransitions.add({ ...ofRun, actionKey, observationRef, phase, afterObservationRef });
  }
  // Refuses an outcome for an action that was never dispatched, and a second outcome for one that
  // is closed.
  if (known?.phase !== 'DISPATCHING') return refuseDiscovery('VERSION_CONFLICT');
  const after = { ...ofRun, observationRef: afterObservationRef ?? '' };
  // An outcome must point to a screen this run has recorded, so that has to be stored first.
  // UNKNOWN is exempt, since there may be none to show.
  const isSeen = phase === 'UNKNOWN' || db.observedScreens.where(after).count() > 0;
  if (!isSeen) refuseDiscovery('STALE_OBSERVATION');
  return db.discoveryTransitions.change(known, { phase, afterObservationRef });
}
