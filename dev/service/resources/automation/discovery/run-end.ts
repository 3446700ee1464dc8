/*
 * Ends runs and records that their phones are free again. A cancel either finishes the run at once
 * or, if a session has driven the phone and not settled, leaves it in `CANCEL_REQUESTED` until
 * `settle` arrives. After the run is over, `cleanUp` notes once that nothing is left on the phone.
 * Agents reach `settle`, `cleanUp` and `checkRun` through their own steps, and the run's owner
 * through `stop-recovery`; both paths share the same functions and fences.
 */
import { randomUUID } from 'node:crypto';
import {
  type Cancellation,
  CancelReply,
  CancelRequest,
} from '../../../../../shared/contracts/discovery/discovery-cancellation.ts';
import {
  CleanupReportReceipt,
  CleanupReportRequest,
  RecoveryCheckReply,
  RecoveryCheckRequest,
  RecoveryOperation,
  SettleCommand,
  SettleReceipt,
} from '../../../../../shared/contracts/discovery/recovery-operations.ts';
import { Answer, post, type Route } from '../../../core/routes.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { selectionOf } from './reservations.ts';
import { agentStep, onlyOnce, ownRun, projectPath, writing } from './run-routes.ts';
import {
  advance,
  beginEpoch,
  currentFields,
  isOver,
  mustStandAt,
  type RunStore,
  summaryOf,
  tell,
} from './run-state.ts';

/** How a run is stopped, and how its phone is given back. */
export const runEndRoutes: Route[] = [
  post(`${projectPath}/runs/:runId/cancel`, { ...writing, body: CancelRequest }, (call) => {
    const { project, user, params, body } = call;
    const run = ownRun(call, project, user, params.runId);
    // Cancellations are kept on the run with their requests, which makes them their own receipts;
    // `onlyOnce` is not used here.
    const earlier = run.cancellations.find(({ request }) => request.idempotencyKey === body.idempotencyKey);
    // A repeated key or a finished run moves nothing; a new key on an open run cancels, even if an
    // earlier cancel is still waiting for the phone.
    const cancelled = earlier || isOver(run) ? run : cancel(call, run, body);
    const latest = cancelled.cancellations.at(-1)?.cancellation ?? null;
    // A repeat gets its own cancellation, a run that was over beforehand gets null, and a fresh
    // cancel gets the one just added. If key A and then key B cancelled, repeating A returns A
    // here and B as `currentCancellation`.
    const cancellation = earlier?.cancellation ?? (isOver(run) ? null : latest);
    // This check can come after the cancel because a known key has moved nothing above.
    if (earlier && JSON.stringify(earlier.request) !== JSON.stringify(body)) {
      refuseDiscovery('VERSION_CONFLICT');
    }
    const reply = CancelReply.parse({
      requestedRunVersion: body.expectedRunVersion,
      cancellation,
      currentCancellation: cancellation && latest,
      replayed: earlier !== undefined,
      run: summaryOf(call, cancelled, user.id),
    });
    // 202 means the cancel is accepted but the run is not over: the phone still has to be settled.
    return new Answer(isOver(cancelled) ? 200 : 202, reply);
  }),

  /** The agent's steps below, for a user whose agent is gone. */
  post(`${projectPath}/runs/:runId/stop-recovery`, { ...writing, body: RecoveryOperation }, (call) => {
    const { project, user, params, body } = call;
    const run = ownRun(call, project, user, params.runId);
    if (body.operation === 'CHECK') return RecoveryCheckReply.parse(checkRun(call, run, body.payload));
    if (body.operation === 'CLEANUP') return CleanupReportReceipt.parse(cleanUp(call, run, body.payload));
    // What remains is settling. The user's path always passes no error code, so it cannot end a
    // run as `FAILED`.
    return SettleReceipt.parse(settle(call, run, { ...body.payload, errorCode: null }));
  }),

  agentStep('settle', SettleCommand, SettleReceipt, (call) => settle(call, call.run, call.body)),
  agentStep('cleanup', CleanupReportRequest, CleanupReportReceipt, (call) =>
    cleanUp(call, call.run, call.body),
  ),
  agentStep('recovery', RecoveryCheckRequest, RecoveryCheckReply, (call) =>
    checkRun(call, call.run, call.body),
  ),
];

/**
 * Opens a new epoch, then adds the cancellation to the run. Only the version is compared, since
 * the request comes from a user and not from a session that knows an epoch.
 */
function cancel(site: RunStore, run: DiscoveryRun, request: CancelRequest): DiscoveryRun {
  if (run.version !== request.expectedRunVersion) refuseDiscovery('VERSION_CONFLICT');
  // A run never driven, or already settled, has nothing to clean up and is `CANCELLED` at once,
  // without its hold. Otherwise the hold stays until the session reports back.
  const nativeCleanupRequired = run.wasDriven && !run.isSettled;
  const status = nativeCleanupRequired ? 'CANCEL_REQUESTED' : 'CANCELLED';
  const isOpen = run.interaction?.status === 'PENDING';
  // The status doubles as the event type, so the event log shows which of the two ways was taken.
  // A question still pending is closed together with the run; an answered one is left as it is.
  const cancelled = beginEpoch(site, run, status, {
    status,
    finishReason: 'USER_STOPPED',
    ...(run.interaction &&
      isOpen && {
        interaction: { ...run.interaction, version: 2, status: 'CANCELLED' },
      }),
    ...(!nativeCleanupRequired && { completionReason: 'USER_CANCELLED', hold: null }),
  });
  // Built after the move because it needs both sides: a run at version 5 and epoch 1 records 5 and
  // 1 as original, 6 and 2 as accepted.
  const cancellation: Cancellation = {
    cancelRef: randomUUID(),
    originalRunVersion: run.version,
    acceptedRunVersion: cancelled.version,
    originalExecutionEpoch: run.executionEpoch,
    executionEpoch: cancelled.executionEpoch,
    status,
    preserveResults: request.preserveResults,
    nativeCleanupRequired,
    eventSequence: cancelled.lastEventSequence,
  };
  const cancellations = [...run.cancellations, { request, cancellation }];
  // Written with a plain `change` and not `advance`, so the run keeps the version just reported as
  // accepted.
  return site.db.discoveryRuns.change(cancelled, { cancellations });
}

/** The session on the phone has ended: what follows depends on why. */
function settle(site: RunStore, run: DiscoveryRun, command: SettleCommand): SettleReceipt {
  return onlyOnce(site, run, `settle ${command.commandRef}`, command, () => {
    mustStandAt(run, command);
    // A run that is already over is acknowledged as it stands, with equal original and accepted
    // versions, so a late report from the phone is no error.
    const settled = isOver(run) ? run : settleLive(site, run, command.errorCode);
    return {
      commandRef: command.commandRef,
      originalRunVersion: run.version,
      acceptedRunVersion: settled.version,
      originalExecutionEpoch: run.executionEpoch,
      executionEpoch: settled.executionEpoch,
      status: settled.status as SettleReceipt['status'],
      eventSequence: settled.lastEventSequence,
      nativeCleanupConfirmed: true,
      ...currentFields(settled),
    };
  });
}

/**
 * Chooses how a live run goes on once its phone is free. An error outranks everything, results
 * worth keeping lead to `FINALIZING`, and anything else ends as `CANCELLED`.
 */
function settleLive(site: RunStore, run: DiscoveryRun, errorCode: SettleCommand['errorCode']): DiscoveryRun {
  const released = { hold: null, isSettled: true };
  if (errorCode) {
    const failure = { status: 'FAILED', completionReason: 'ERROR', errorCode } as const;
    return beginEpoch(site, run, 'RUN_FAILED', { ...released, ...failure });
  }
  // For a cancelled run the latest cancellation decides, so a second cancel can change whether the
  // results are kept.
  const keepsResults =
    run.status === 'FINALIZING' ||
    (run.status === 'CANCEL_REQUESTED' && run.cancellations.at(-1)?.cancellation.preserveResults);
  if (keepsResults) {
    // The phone was given back before; another settle under a new reference must not move the
    // version again.
    if (run.isSettled) return run;
    // `advance` keeps the epoch, so what belongs to it stays valid while the run is finalized.
    return advance(site, run, 'PHONE_RELEASED', { ...released, status: 'FINALIZING' });
  }
  // Without a cancel, a session that ends early, say while `EXPLORING`, still gives `CANCELLED`,
  // but with the reason `SESSION_ENDED`.
  const completionReason = run.status === 'CANCEL_REQUESTED' ? 'USER_CANCELLED' : 'SESSION_ENDED';
  return beginEpoch(site, run, 'RUN_CANCELLED', { ...released, status: 'CANCELLED', completionReason });
}

const cleanupEvent = 'DEVICE_CLEANUP_CONFIRMED';

/**
 * Accepts a report only for a run that is over, and keeps one confirmation event per run. Noting
 * the event leaves version and epoch alone, so the same report passes the fence again and gets the
 * same event with `replayed` true.
 */
function cleanUp(site: RunStore, run: DiscoveryRun, report: CleanupReportRequest): CleanupReportReceipt {
  if (report.projectId !== run.projectId) refuseDiscovery('FORBIDDEN');
  mustStandAt(run, report);
  if (!isOver(run)) refuseDiscovery('VERSION_CONFLICT');
  const confirmations = site.db.discoveryEvents.where({ runId: run.id, eventType: cleanupEvent });
  const replayed = confirmations.count() > 0;
  if (!replayed) confirmCleanup(site, run);
  // The same query is asked once before and once after the event is added, so it has to look the
  // rows up at each call.
  const event = confirmations.first() ?? refuseDiscovery('INTERNAL_ERROR');
  return { runId: run.id, eventId: event.id, sequence: event.sequence, replayed };
}

/** Nothing of the run is left on its phone. */
export const confirmCleanup = (site: RunStore, run: DiscoveryRun): DiscoveryRun =>
  tell(site, run, cleanupEvent);

/**
 * Tells whether a run can still be recovered for the given purpose. It only reads, and returns the
 * version and epoch that the next command must carry.
 */
function checkRun({ clock }: RunStore, run: DiscoveryRun, request: RecoveryCheckRequest): RecoveryCheckReply {
  mustStandAt(run, request);
  const { purpose } = request;
  const wanted = {
    PREPARING: 'EXPLORATION_RECOVERY',
    EXPLORING: 'EXPLORATION_RECOVERY',
    WAITING_USER: 'WAITING_RECOVERY',
  };
  // Statuses outside the table give `undefined`, which equals a purpose left out. So a check
  // without purpose fits `FINALIZING`, say, but not `EXPLORING`; `CREATED` would fit too and is
  // refused by name below.
  const isFitting = wanted[run.status as keyof typeof wanted] === purpose;
  if (run.status === 'CREATED' || !isFitting) return refuseDiscovery('VERSION_CONFLICT');
  return {
    ...selectionOf(run),
    runId: run.id,
    expectedRunVersion: run.version,
    executionEpoch: run.executionEpoch,
    ...(purpose && { purpose }),
    status: run.status,
    serverTime: clock.iso(),
  };
}
