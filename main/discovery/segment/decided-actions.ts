import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { receiptToActionCommand } from '../../../shared/contracts/discovery/exploring/action-command-text.ts';
import type {
  ActionCommand,
  ActionPhaseReport,
} from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import type { DecisionReceipt } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { ObservationReceipt } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { recordLocalError } from '../../core/diagnostics/run-logged.ts';
import { actionHash, type DiscoveryActionJournal } from '../journals/action-journal.ts';
import { ensure } from '../run/ensure.ts';
import type { PreviewSink } from '../run/preview-sink.ts';
import type { CommandFence, RuntimeContext } from '../run/runtime-context.ts';
import type { ExplorationSelection } from '../run/session-records.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import type { StateHint } from './action-guard.ts';
import { authorizeActionDispatch, postActionPhase } from './agent-calls.ts';
import type { DiscoveryDeviceSession } from './device-session.ts';
import { dispatchJournaledAction } from './dispatch-journaled-action.ts';
import type { ScreenObserver } from './screen-observer.ts';
import type { SegmentRun } from './segment-run.ts';

const mostPreflightFailures = 3;
const unknownReportMs = 5000;

export type DecidedActionsOptions = {
  selection: Pick<ExplorationSelection, 'remainingActions'>;
  context: Pick<RuntimeContext, 'signal'>;
  caller: RunCaller;
  journal: DiscoveryActionJournal;
  device: DiscoveryDeviceSession;
  preview: PreviewSink | undefined;
  signal: AbortSignal;
  isOverTime: () => boolean;
};

/** Does on the device what the AI has decided, each action with the service's permission. */
export class DecidedActions {
  readonly #run: SegmentRun;
  readonly #observer: ScreenObserver;
  readonly #options: DecidedActionsOptions;
  #done = 0;
  #preflightFailures = 0;

  constructor(run: SegmentRun, observer: ScreenObserver, options: DecidedActionsOptions) {
    this.#run = run;
    this.#observer = observer;
    this.#options = options;
  }

  /** Returns the screen after the action, or the present one if that had changed before and the action was left out. */
  async perform(receipt: DecisionReceipt, stateHint: StateHint): Promise<ObservationReceipt> {
    ensure(this.#done < this.#options.selection.remainingActions, 'QUOTA_EXCEEDED');
    const command = receiptToActionCommand(receipt);
    return (await this.#refreshBefore(command, stateHint)) ?? (await this.#carryOut(command, stateHint));
  }

  /** A new observation when the last one is no longer good for the action; nothing when it is. */
  async #refreshBefore(
    command: ActionCommand,
    stateHint: StateHint,
  ): Promise<ObservationReceipt | undefined> {
    const { device, preview } = this.#options;
    preview?.stage('VERIFYING');
    try {
      await device.prepareAction(command, stateHint);
      return undefined;
    } catch (error) {
      const isStale = error instanceof DiscoveryContractError && error.code === 'STALE_OBSERVATION';
      if (!isStale) throw error;
      this.#countPreflightFailure(error);
      return this.#observer.observeLater();
    }
  }

  #countPreflightFailure(error: unknown): void {
    this.#preflightFailures += 1;
    if (this.#preflightFailures < mostPreflightFailures) return;
    recordLocalError('ACTION_PREFLIGHT', error);
    throw new DiscoveryContractError('APP_BLOCKED', ['actionPreflight', 'STALE_OBSERVATION']);
  }

  async #carryOut(command: ActionCommand, stateHint: StateHint): Promise<ObservationReceipt> {
    const { caller, device, journal, preview, signal, context, isOverTime } = this.#options;
    const { actionKey, observationRef } = command;
    const report = { actionKey, observationRef, actionHash: actionHash(command) };
    const done: { observation?: ObservationReceipt } = {};
    let isAuthorized = false;
    try {
      await dispatchJournaledAction(journal, command, {
        authorize: async () => {
          await this.#run.assertCurrent();
          device.assertAction(command, stateHint);
          const { dispatchGranted } = await this.#run.write(async (fence) => {
            const permission = await authorizeActionDispatch(caller, command, fence, signal);
            isAuthorized = true;
            return permission;
          });
          ensure(dispatchGranted, 'ACTION_UNKNOWN');
        },
        assertCurrent: () => this.#run.assertCurrent(),
        dispatch: async () => {
          preview?.stage('ACTING');
          await device.dispatch(command, stateHint);
        },
        observe: async () => {
          done.observation = await this.#observer.observe();
          return done.observation;
        },
        acknowledge: async ({ afterObservationRef }) => {
          await this.#run.assertCurrent();
          preview?.stage('VERIFYING');
          await this.#tell(
            { ...report, phase: 'OBSERVED', afterObservationRef, safeErrorCode: null },
            signal,
          );
        },
      });
    } catch (error) {
      if (isAuthorized && !context.signal.aborted && !isOverTime()) {
        const outcome = {
          phase: 'UNKNOWN',
          afterObservationRef: null,
          safeErrorCode: 'ACTION_UNKNOWN',
        } as const;
        await this.#tell({ ...report, ...outcome }, timeLimit(unknownReportMs)).catch(() => {});
      }
      // A run at its limit ends with what it has seen, whatever its last action has done.
      ensure(!isOverTime() && !isCausedBy(error, 'QUOTA_EXCEEDED'), 'QUOTA_EXCEEDED');
      // The user can't help with a service that doesn't take the screen after an action.
      ensure(!isCausedBy(error, 'INTERNAL_ERROR'), 'INTERNAL_ERROR');
      // The action has led to a screen that the app protects.
      ensure(!isCausedBy(error, 'PRIVACY_BLOCKED'), 'PRIVACY_BLOCKED');
      throw error;
    }
    ensure(done.observation !== undefined, 'INTERNAL_ERROR');
    this.#done += 1;
    this.#preflightFailures = 0;
    return done.observation;
  }

  #tell(report: Omit<ActionPhaseReport, keyof CommandFence>, signal: AbortSignal): Promise<unknown> {
    return this.#run.write(async (fence) => {
      const permission = await postActionPhase(this.#options.caller, { ...report, ...fence }, signal);
      ensure(permission.currentRunVersion === permission.acceptedRunVersion, 'VERSION_CONFLICT');
      return permission;
    });
  }
}

const isCausedBy = (error: unknown, code: DiscoveryErrorCode) =>
  error instanceof DiscoveryContractError &&
  error.cause instanceof DiscoveryContractError &&
  error.cause.code === code;
