/*
 * Drives one stretch of exploring as a loop: an observation is captured and reported, the AI's
 * decision on it is fetched, and an action is checked, carried out through the journal and
 * followed by the next observation. The loop ends by returning a question or completion, or by
 * throwing. Reports, decisions and permissions go through the context's transition, which hands on
 * the expected run version, so a reply with an unexpected version stops the segment. The
 * observation sequence, the current probe and the counters live in the instance and are shared by
 * these steps.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { receiptToActionCommand } from '../../../shared/contracts/discovery/action-command-text.ts';
import type {
  ActionCommand,
  ActionPhaseReport,
} from '../../../shared/contracts/discovery/discovery-action.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DecisionReceipt } from '../../../shared/contracts/discovery/discovery-decision.ts';
import type { ObservationReceipt } from '../../../shared/contracts/discovery/discovery-observation.ts';
import { timeLimit } from '../../host/cancellation/cancellation.ts';
import { recordLocalError } from '../../host/diagnostics/run-logged.ts';
import { actionHash, type DiscoveryActionJournal } from '../journals/action-journal.ts';
import { ensure } from '../run/ensure.ts';
import type { PreviewSink } from '../run/preview-sink.ts';
import type { CommandFence, RuntimeContext } from '../run/runtime-context.ts';
import type { ExplorationSelection } from '../run/session-records.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import type { StateHint } from './action-guard.ts';
import { authorizeActionDispatch, postActionPhase, postObservation, requestDecision } from './agent-calls.ts';
import type { DeviceObservation, DiscoveryDeviceSession } from './device-session.ts';
import { dispatchJournaledAction } from './dispatch-journaled-action.ts';
import { uploadObservationImage } from './upload-observation-image.ts';

/**
 * Two timeouts in a row are borne: the counter goes to 1 and 2, and the third is thrown.
 */
const mostTimeouts = 2;
/**
 * The third failure ends the segment. A new observation does not reset the count, only a finished
 * action does.
 */
const mostPreflightFailures = 3;
const pauseMs = 1000;
const unknownReportMs = 5000;
const lastSequence = 2_147_483_647;

export type SegmentResult = {
  kind: 'ASK_USER' | 'COMPLETE';
  receipt: DecisionReceipt;
};

type SegmentOptions = {
  selection: ExplorationSelection;
  context: RuntimeContext;
  caller: RunCaller;
  journal: DiscoveryActionJournal;
  device: DiscoveryDeviceSession;
  preview: PreviewSink | undefined;
  /** Fires with the run's lease, or when the segment's time is over. */
  signal: AbortSignal;
  /**
   * Asked apart from the signal, so that running out of time ends as QUOTA_EXCEEDED and not as an
   * abort.
   */
  isOverTime: () => boolean;
  getFreshProbeId: (signal: AbortSignal) => Promise<string>;
  storage?: typeof fetch | undefined;
};

/**
 * Explores from one question to the next: observes the screen, lets the AI decide and does what it says. The service
 * agrees to each step, so nothing is done on the device that it does not know of.
 */
export class ExplorationSegment {
  readonly #options: SegmentOptions;
  /**
   * The last sequence reported with success; the next observation carries this plus one.
   */
  #sequence: number;
  #probeId: string;
  #actionsDone = 0;
  #preflightFailures = 0;
  #timeouts = 0;

  constructor(options: SegmentOptions) {
    this.#options = options;
    this.#sequence = options.selection.lastObservationSequence;
    this.#probeId = options.selection.probeId;
  }

  async explore(): Promise<SegmentResult> {
    const { selection, journal } = this.#options;
    journal.assertRunnable(selection.executionEpoch);
    let observation = await this.#observe();
    for (;;) {
      const receipt = await this.#decide(observation);
      if (!receipt) {
        observation = await this.#observeLater();
        continue;
      }
      const { kind, screen } = requireDecision(receipt);
      if (kind !== 'ACTION') return { kind, receipt };
      // Checked after the decision, so a question or completion still gets through with no actions
      // left. With 3 remaining, the fourth ACTION is refused.
      ensure(this.#actionsDone < selection.remainingActions, 'QUOTA_EXCEEDED');
      const command = receiptToActionCommand(receipt);
      // A refreshed observation leaves the decided command undone, and the AI decides anew on the
      // new screen; only with nothing returned is the action carried out.
      observation =
        (await this.#refreshBefore(command, screen.stateHint)) ??
        (await this.#carryOut(command, screen.stateHint));
    }
  }

  /** Asked before each command: is there time left, and does the run still stand where this segment explores? */
  async #assertCurrent(): Promise<void> {
    const { signal, isOverTime, context, selection } = this.#options;
    // Time comes first: the signal also fires when time is over, and asking it first would turn
    // the limit into an abort error.
    ensure(!isOverTime(), 'QUOTA_EXCEEDED');
    signal.throwIfAborted();
    ensure(context.fence().executionEpoch === selection.executionEpoch, 'VERSION_CONFLICT');
    await context.beforeCommand();
    // Asked again because the signal may have fired during the wait above.
    signal.throwIfAborted();
  }

  #command(): CommandFence {
    const command = this.#options.context.command();
    ensure(command.executionEpoch === this.#options.selection.executionEpoch, 'VERSION_CONFLICT');
    return command;
  }

  /** Sends a write that moves the run by one version. */
  async #write<Reply extends { currentRunVersion: number }>(
    send: (command: CommandFence) => Promise<Reply>,
  ): Promise<Reply> {
    const { context, selection } = this.#options;
    const result: { reply?: Reply } = {};
    await context.transition(async () => {
      const command = this.#command();
      const reply = await send(command);
      // With an expected version of 7, only a reply of 8 passes. Anything else throws inside the
      // transition, and no new version is handed back to it.
      const expectedRunVersion = command.expectedRunVersion + 1;
      ensure(reply.currentRunVersion === expectedRunVersion, 'VERSION_CONFLICT');
      result.reply = reply;
      return { expectedRunVersion, executionEpoch: selection.executionEpoch };
    });
    ensure(result.reply !== undefined, 'INTERNAL_ERROR');
    return result.reply;
  }

  async #observe(): Promise<ObservationReceipt> {
    const { device, preview, signal, getFreshProbeId } = this.#options;
    await this.#assertCurrent();
    // Before the screen is captured: proving the model again may take longer than an observation is good for.
    this.#probeId = await getFreshProbeId(signal);
    await this.#assertCurrent();
    ensure(this.#sequence < lastSequence, 'QUOTA_EXCEEDED');
    preview?.stage('CAPTURING');
    const observation = await device.capture();
    try {
      await this.#assertCurrent();
      preview?.frame(observation);
      preview?.stage('UPLOADING');
      const receipt = await this.#report(observation);
      this.#sequence += 1;
      return receipt;
    } finally {
      // Emptied on failure too, but not before #report is done, which needs the picture for its
      // size and the upload.
      observation.screenshotBase64 = '';
    }
  }

  async #observeLater(): Promise<ObservationReceipt> {
    await wait(pauseMs, undefined, { signal: this.#options.signal });
    return this.#observe();
  }

  async #report(observation: DeviceObservation): Promise<ObservationReceipt> {
    const { caller, signal, storage } = this.#options;
    const { observationRef, imageChecksum, screenshotBase64, width, height } = observation;
    const request = {
      ...this.#command(),
      observationRef,
      idempotencyKey: randomUUID(),
      imageChecksum,
      sizeBytes: Buffer.byteLength(screenshotBase64, 'base64'),
      width,
      height,
    };
    // The picture is uploaded first, because the observation that follows refers to it through the
    // returned image. The write takes a fresh command, as the upload's own one was read before the
    // wait.
    const image = await uploadObservationImage(caller, request, screenshotBase64, signal, storage);
    await this.#assertCurrent();
    return this.#write((command) => {
      // The sequence goes up in #observe only after this write succeeds, so a failed report does
      // not use up a number.
      const body = { ...describeObservation(observation), ...command, sequence: this.#sequence + 1, image };
      return postObservation(caller, body, signal);
    });
  }

  /** Nothing when the AI took too long: then it is asked again about a new observation. */
  async #decide({ observationRef }: ObservationReceipt): Promise<DecisionReceipt | undefined> {
    const { caller, context, selection, signal, preview } = this.#options;
    const probeId = this.#probeId;
    await this.#assertCurrent();
    preview?.stage('ANALYZING');
    const result: { receipt?: DecisionReceipt } = {};
    await context.transition(async () => {
      const command = this.#command();
      const { expectedRunVersion, executionEpoch } = command;
      const request = {
        requestRef: randomUUID(),
        observationRef,
        ...command,
        probeId,
        locale: selection.locale,
      };
      try {
        const receipt = await requestDecision(caller, request, signal);
        const { status, acceptedRunVersion, currentRunVersion, safeErrorCode } = receipt;
        ensure(status === 'SUCCEEDED' && acceptedRunVersion !== null, safeErrorCode ?? 'ACTION_UNKNOWN');
        // Unlike #write, this takes whatever accepted version the reply names, as long as the run
        // stands at exactly that version.
        ensure(currentRunVersion === acceptedRunVersion, 'VERSION_CONFLICT');
        result.receipt = receipt;
        return { expectedRunVersion: acceptedRunVersion, executionEpoch };
      } catch (error) {
        const isLate = error instanceof DiscoveryContractError && error.code === 'AI_TIMEOUT';
        if (!isLate || this.#timeouts === mostTimeouts || signal.aborted) throw error;
        // The run has not moved, so the lease goes on where it was.
        return { expectedRunVersion, executionEpoch };
      }
    });
    this.#timeouts = result.receipt ? 0 : this.#timeouts + 1;
    return result.receipt;
  }

  /** A new observation when the last one is no longer good for the action; nothing when it is. */
  async #refreshBefore(
    command: ActionCommand,
    stateHint: StateHint,
  ): Promise<ObservationReceipt | undefined> {
    const { device, preview } = this.#options;
    preview?.stage('VERIFYING');
    // Too little time left is counted like a stale screen, but the next capture follows at once.
    // After STALE_OBSERVATION it waits for pauseMs first.
    if (!device.hasActionPreparationTime()) {
      this.#countPreflightFailure();
      return this.#observe();
    }
    try {
      await device.prepareAction(command, stateHint);
      return undefined;
    } catch (error) {
      const isStale = error instanceof DiscoveryContractError && error.code === 'STALE_OBSERVATION';
      if (!isStale) throw error;
      this.#countPreflightFailure(error);
      return this.#observeLater();
    }
  }

  #countPreflightFailure(error?: unknown): void {
    this.#preflightFailures += 1;
    if (this.#preflightFailures < mostPreflightFailures) return;
    if (error) recordLocalError('ACTION_PREFLIGHT', error);
    throw new DiscoveryContractError('APP_BLOCKED', ['actionPreflight', 'STALE_OBSERVATION']);
  }

  /**
   * Supplies the steps that dispatchJournaledAction calls in its fixed order: authorize,
   * assertCurrent, dispatch, observe, acknowledge. The permission, the observation and the
   * acknowledgement each move the run by one version, so a run at version 7 stands at 10
   * afterwards.
   */
  async #carryOut(command: ActionCommand, stateHint: StateHint): Promise<ObservationReceipt> {
    const { caller, device, journal, preview, signal, context, isOverTime } = this.#options;
    const { actionKey, observationRef } = command;
    const report = { actionKey, observationRef, actionHash: actionHash(command) };
    const done: { observation?: ObservationReceipt } = {};
    let isAuthorized = false;
    try {
      await dispatchJournaledAction(journal, command, {
        authorize: async () => {
          await this.#assertCurrent();
          // Checked before permission is asked for, so that an action the device session refuses
          // costs no grant.
          device.assertAction(command, stateHint);
          const { dispatchGranted } = await this.#write(async (fence) => {
            const permission = await authorizeActionDispatch(caller, command, fence, signal);
            // Set as soon as the service has answered, before the version and the grant are
            // checked: if either check fails, the UNKNOWN report can still be sent.
            isAuthorized = true;
            return permission;
          });
          ensure(dispatchGranted, 'ACTION_UNKNOWN');
        },
        assertCurrent: () => this.#assertCurrent(),
        dispatch: async () => {
          preview?.stage('ACTING');
          await device.dispatch(command, stateHint);
        },
        observe: async () => {
          // Kept here because the journal takes only the reference, while the loop needs the whole
          // receipt.
          done.observation = await this.#observe();
          return done.observation;
        },
        acknowledge: async ({ afterObservationRef }) => {
          await this.#assertCurrent();
          preview?.stage('VERIFYING');
          await this.#tell(
            { ...report, phase: 'OBSERVED', afterObservationRef, safeErrorCode: null },
            signal,
          );
        },
      });
    } catch (error) {
      // Without a permission there is no outcome to report. The report gets a time limit of its
      // own, as the segment's signal may be what ended the action, and its failure is swallowed so
      // that it does not replace the first error.
      if (isAuthorized && !context.signal.aborted && !isOverTime()) {
        const outcome = {
          phase: 'UNKNOWN',
          afterObservationRef: null,
          safeErrorCode: 'ACTION_UNKNOWN',
        } as const;
        await this.#tell({ ...report, ...outcome }, timeLimit(unknownReportMs)).catch(() => {});
      }
      // A run at its limit ends with what it has seen, whatever its last action has done.
      ensure(!isOverTime() && !isAtLimit(error), 'QUOTA_EXCEEDED');
      throw error;
    }
    ensure(done.observation !== undefined, 'INTERNAL_ERROR');
    // Reached only after the acknowledgement, so failed preflights and failed actions do not use
    // up remainingActions.
    this.#actionsDone += 1;
    this.#preflightFailures = 0;
    return done.observation;
  }

  #tell(report: Omit<ActionPhaseReport, keyof CommandFence>, signal: AbortSignal): Promise<unknown> {
    return this.#write(async (fence) => {
      const permission = await postActionPhase(this.#options.caller, { ...report, ...fence }, signal);
      ensure(permission.currentRunVersion === permission.acceptedRunVersion, 'VERSION_CONFLICT');
      return permission;
    });
  }
}

/**
 * Errors from the device steps arrive wrapped as ACTION_UNKNOWN, with the original as cause. A
 * capture refused by the lastSequence check, for example, is found here one level down.
 */
const isAtLimit = (error: unknown) =>
  error instanceof DiscoveryContractError &&
  error.cause instanceof DiscoveryContractError &&
  error.cause.code === 'QUOTA_EXCEEDED';

function requireDecision({ decision }: DecisionReceipt) {
  ensure(decision !== null, 'ACTION_UNKNOWN');
  return decision;
}

/** What the service is told of a screen; the picture goes its own way. */
function describeObservation({
  screenshotBase64: _screenshot,
  imageChecksum: _checksum,
  width: _width,
  height: _height,
  capturedAt,
  expiresAt,
  ...observation
}: DeviceObservation) {
  // Whatever else the device session puts into an observation is sent along, as only the fields
  // named above are left out or rewritten.
  return {
    ...observation,
    screenRef: `screen_${observation.fingerprint}`,
    capturedAt: new Date(capturedAt).toISOString(),
    expiresAt: new Date(expiresAt).toISOString(),
    safeSummary: '',
  };
}
