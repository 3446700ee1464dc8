import { isDeviceReplaced, type WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { isWorkerActive } from './is-worker-active.ts';

/** Whether starting the worker helps a run that waits for it. */
export const canStartWorker = (worker: WorkerState | undefined): boolean =>
  !isWorkerActive(worker) || (worker !== undefined && isDeviceReplaced(worker));
