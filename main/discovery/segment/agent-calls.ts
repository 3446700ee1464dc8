import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import {
  ActionCommand,
  ActionPhaseReport,
  DispatchPermission,
} from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import {
  DecisionReceipt,
  DecisionRequest,
} from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import {
  DiscoveryObservation,
  ObservationReceipt,
} from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { actionHash } from '../journals/action-journal.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import { isSameFence } from '../run/run-position.ts';
import type { CommandFence } from '../run/runtime-context.ts';
import { callRun, postToRun, type RunCaller } from '../service/post-to-run.ts';

const decisionLimitMs = 110_000;
const largestRequest = 16_384;

/** Tells the service what the device shows. */
export async function postObservation(
  caller: RunCaller,
  given: DiscoveryObservation,
  signal: AbortSignal,
): Promise<ObservationReceipt> {
  const observation = parseOrFail(DiscoveryObservation, given);
  const limits = { maxRequestBytes: DISCOVERY_LIMITS.metadataBytes };
  const receipt = await postToRun(caller, 'observations', observation, ObservationReceipt, signal, limits);
  const isAnswer =
    receipt.observationRef === observation.observationRef &&
    receipt.sequence === observation.sequence &&
    receipt.acceptedRunVersion === observation.expectedRunVersion + 1;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return receipt;
}

/** Asks the AI what to do on the observed screen. */
export async function requestDecision(
  caller: RunCaller,
  given: DecisionRequest,
  signal: AbortSignal,
): Promise<DecisionReceipt> {
  const request = parseOrFail(DecisionRequest, given);
  const { status, data } = await callRun(caller, 'decisions', request, signal, {
    timeoutMs: decisionLimitMs,
    maxRequestBytes: largestRequest,
    maxReplyBytes: DISCOVERY_LIMITS.metadataBytes,
  });
  const receipt = parseOrFail(DecisionReceipt, data, 'PROTOCOL_UNSUPPORTED');
  const isAnswer =
    status === (receipt.status === 'PROCESSING' ? 202 : 200) &&
    receipt.requestRef === request.requestRef &&
    receipt.observationRef === request.observationRef &&
    receipt.executionEpoch === request.executionEpoch &&
    (receipt.acceptedRunVersion ?? request.expectedRunVersion + 1) === request.expectedRunVersion + 1;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return receipt;
}

/** Reports how far an action has come; before it is done, this asks whether it may be. */
export async function postActionPhase(
  caller: RunCaller,
  given: ActionPhaseReport,
  signal: AbortSignal,
): Promise<DispatchPermission> {
  const report = parseOrFail(ActionPhaseReport, given);
  const permission = await postToRun(caller, 'actions', report, DispatchPermission, signal, {
    maxRequestBytes: largestRequest,
    maxReplyBytes: DISCOVERY_LIMITS.metadataBytes,
  });
  ensure(answersReport(permission, report), 'PROTOCOL_UNSUPPORTED');
  return permission;
}

function answersReport(permission: DispatchPermission, report: ActionPhaseReport): boolean {
  const isOfAction =
    permission.actionKey === report.actionKey &&
    permission.observationRef === report.observationRef &&
    permission.executionEpoch === report.executionEpoch &&
    permission.actionHash === report.actionHash;
  if (!isOfAction) return false;
  if (report.phase === 'DISPATCHING') {
    return !permission.dispatchGranted || permission.originalRunVersion === report.expectedRunVersion;
  }
  return (
    !permission.dispatchGranted &&
    permission.phase === report.phase &&
    permission.afterObservationRef === report.afterObservationRef &&
    permission.safeErrorCode === report.safeErrorCode
  );
}

/** Asks for the right to do an action, which is granted once: not again when the first answer was lost. */
export async function authorizeActionDispatch(
  caller: RunCaller,
  given: ActionCommand,
  fence: CommandFence,
  signal: AbortSignal,
): Promise<DispatchPermission> {
  const command = parseOrFail(ActionCommand, given);
  ensure(isSameFence(command, fence), 'VERSION_CONFLICT');
  const { actionKey, observationRef } = command;
  return postActionPhase(
    caller,
    {
      actionKey,
      observationRef,
      ...fence,
      actionHash: actionHash(command),
      phase: 'DISPATCHING',
      afterObservationRef: null,
      safeErrorCode: null,
    },
    signal,
  );
}
