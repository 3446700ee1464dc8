import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';

/** What came of one look for a run, and of the run if there was one. */
export type WorkerCycleResult = {
  /** Only after `completed` and `idle` does the worker look again by itself. */
  status: 'completed' | 'idle' | 'blocked' | 'stopped';
  blockedReason?: WorkerBlockedReason;
  summary?: ExecutionResult;
};

export const blocked = (blockedReason?: WorkerBlockedReason): WorkerCycleResult => ({
  status: 'blocked',
  ...(blockedReason && { blockedReason }),
});
