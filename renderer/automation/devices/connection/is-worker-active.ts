import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';

/** Whether this computer takes test runs, and so gives its devices to nobody else. */
export const isWorkerActive = (worker: WorkerState | undefined): boolean =>
  worker?.status === 'polling' || worker?.status === 'running' || worker?.status === 'stopping';
