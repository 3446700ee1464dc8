/*
 * The life of a phone run. The loop below begins one `WorkerCycle` after another, and each takes one run at most:
 * 1. It frees the device from runs that were cut off (`settle-attempts.ts`), and sends the events that still wait here
 *    (`deliver-events.ts`). Until that is done there is no new run.
 * 2. It tells the service which devices are connected (`find-obstacle.ts`), and claims a run.
 * 3. `AgentWorker` notes the attempt in the device's outbox, and only then asks for its lease (`attempt-lease.ts`).
 *    Without a lease nothing happens on the device, and a run that loses it is stopped.
 * 4. `ScenarioExecutor` carries out the steps. What came of each is in the outbox before it is sent.
 * 5. The session on the device ends, and a final record with the verdict closes the attempt.
 * The outbox survives a crash (`outbox/`), and so does a note beside it that names the run, should the outbox be lost.
 * The run doesn't go on. Once the user has started the worker again, it ends the session that was left, and reports the
 * run as blocked if it had no verdict yet.
 */

import { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { isDeviceReplaced, type WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import type { ExecutionStop, StopOptions } from '../../../core/agent/agent-executions.ts';
import type { WorkerCycleResult } from './worker-cycle-result.ts';
import { WorkerSelection } from './worker-selection.ts';

const longestIntervalMs = 60_000;

type JobWorkerLoopOptions = {
  /** Looks once for a run and carries it out; tells which one it has claimed. */
  runCycle: (
    selection: WorkerSelection,
    onClaim: (task: WorkerTask | undefined) => void,
    signal: AbortSignal,
  ) => Promise<WorkerCycleResult>;
  /** Cancels whatever uses a device in the agent's name, and waits for its end. */
  stopExecution: (options?: StopOptions) => Promise<ExecutionStop>;
  /** How long the worker rests between two cycles. */
  intervalMs?: number;
};

/**
 * Looks for runs on one device, one cycle after another, until one cannot go on or somebody stops it. While something
 * passes by itself, it looks later and later, unless only the device is away.
 */
export class JobWorkerLoop {
  readonly #options: JobWorkerLoopOptions;
  readonly #intervalMs: number;
  #state: WorkerState = { status: 'stopped' };
  #selection: WorkerSelection | undefined;
  #isPolling = false;
  /** Ends the cycle that is under way. */
  #cycle: AbortController | undefined;
  /** Learned since the present cycle has begun, so that the cycle knows nothing of it. */
  #isDeviceReplaced = false;
  #isShutDown = false;
  /** Raised by every start and every pause: a cycle from before changes nothing any more. */
  #generation = 0;
  #nextCycle: NodeJS.Timeout | undefined;
  #pauseMs = 0;

  constructor(options: JobWorkerLoopOptions) {
    const { intervalMs = 5000 } = options;
    if (!Number.isSafeInteger(intervalMs) || intervalMs < 1 || intervalMs > longestIntervalMs) {
      throw new Error('INVALID_WORKER_INTERVAL');
    }
    this.#options = options;
    this.#intervalMs = intervalMs;
  }

  getState(): WorkerState {
    return structuredClone(this.#state);
  }

  start(wanted: WorkerSelection): WorkerState {
    const { data: selection } = WorkerSelection.safeParse(wanted);
    if (!selection) throw new Error('INVALID_WORKER_SELECTION');
    if (this.#isShutDown) throw new Error('WORKER_SHUTDOWN');
    const isChosenAnew = isDeviceReplaced(this.#state) && this.#state.deviceId === selection.deviceId;
    if (!isChosenAnew && (this.#isPolling || this.#cycle)) throw new Error('WORKER_BUSY');
    clearTimeout(this.#nextCycle);
    this.#isPolling = true;
    this.#generation += 1;
    this.#selection = selection;
    this.#state = { status: 'polling', ...selection };
    this.#pauseMs = this.#intervalMs;
    this.#schedule(selection, 0);
    return this.getState();
  }

  /** Learns between two looks that another emulator has got the selected one's id, as tests may follow at once. */
  checkDevice(isReplaced: (selection: WorkerSelection) => boolean): void {
    if (!this.#isPolling || !this.#selection || !isReplaced(this.#selection)) return;
    this.#isDeviceReplaced = true;
    this.#state = { ...this.#state, blockedReason: 'DEVICE_REPLACED' };
  }

  /** Looks for no more runs from now on; with `clearAll` it also forgets the selected device. */
  pause(clearAll = false): void {
    this.#isPolling = false;
    this.#generation += 1;
    clearTimeout(this.#nextCycle);
    const { blockedReason, ...state } = this.#state;
    this.#state = { ...(clearAll ? {} : state), status: this.#cycle ? 'stopping' : 'stopped' };
  }

  /** Ends the loop and its own run. Whatever else uses the agent goes on, such as a web test. */
  stopAlone(): void {
    this.pause();
    this.#cycle?.abort();
  }

  /** Ends the loop with all that uses the agent. */
  async stop(options: StopOptions = {}): Promise<ExecutionStop> {
    const wasPolling = this.#isPolling;
    this.#isShutDown ||= options.shutdown === true;
    this.pause();
    const generation = this.#generation;
    const { hadExecution, stopped } = await this.#options.stopExecution(options);
    if (generation === this.#generation) {
      this.#state = { ...this.#state, status: stopped ? 'stopped' : 'blocked' };
    }
    return { hadExecution: hadExecution || wasPolling, stopped };
  }

  #schedule(selection: WorkerSelection, delayMs: number): void {
    const generation = this.#generation;
    this.#nextCycle = setTimeout(() => void this.#runCycle(selection, generation), delayMs);
  }

  async #runCycle(selection: WorkerSelection, generation: number): Promise<void> {
    // What was selected before may still be looked for.
    if (this.#cycle) return this.#schedule(selection, this.#intervalMs);
    const isCurrent = () => this.#isPolling && this.#generation === generation;
    const cycle = new AbortController();
    this.#cycle = cycle;
    this.#isDeviceReplaced = false;
    try {
      const onClaim = (claimed: WorkerTask | undefined) => {
        const { data: task } = WorkerTask.safeParse(claimed);
        if (isCurrent()) this.#state = { status: 'running', ...selection, ...(task && { task }) };
      };
      const result = await this.#options.runCycle(selection, onClaim, cycle.signal);
      if (isCurrent()) this.#settle(selection, result);
    } catch {
      if (isCurrent()) this.#end(selection, { status: 'error' });
    } finally {
      this.#cycle = undefined;
      if (isCurrent()) this.#schedule(selection, this.#pauseMs);
      else if (this.#state.status === 'stopping') this.#state = { ...this.#state, status: 'stopped' };
    }
  }

  #settle(selection: WorkerSelection, { status, blockedReason: reason }: WorkerCycleResult): void {
    if (status === 'blocked') this.#end(selection, { status, ...(reason && { blockedReason: reason }) });
    else if (status === 'stopped') this.#end(selection, { status });
    else {
      const blockedReason = this.#isDeviceReplaced ? 'DEVICE_REPLACED' : reason;
      // A phone that is plugged in again is used at once.
      const isDeviceAway = blockedReason === 'DEVICE_NOT_READY' || blockedReason === 'DEVICE_REPLACED';
      const isLater = status === 'waiting' && !isDeviceAway;
      this.#pauseMs = isLater ? Math.min(this.#pauseMs * 2, longestIntervalMs) : this.#intervalMs;
      this.#state = this.#describe(selection, { status: 'polling', ...(blockedReason && { blockedReason }) });
    }
  }

  #end(selection: WorkerSelection, state: WorkerState): void {
    this.#isPolling = false;
    this.#state = this.#describe(selection, state);
  }

  /** Keeps showing the run that was claimed last. */
  #describe(selection: WorkerSelection, state: WorkerState): WorkerState {
    const { task } = this.#state;
    return { ...selection, ...(task && { task }), ...state };
  }
}
