import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';

/** Whether this computer takes test runs, which keeps its devices from all other work. */
export const isWorkerActive = (worker: WorkerState | undefined): boolean =>
  worker?.status === 'polling' || worker?.status === 'running' || worker?.status === 'stopping';
