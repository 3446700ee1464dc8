import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';

/** What came of one look for a run, and of the run if there was one. */
export type WorkerCycleResult = {
  /** The worker looks again by itself, and later and later while it is `waiting`, but not after `blocked` and `stopped`. */
  status: 'completed' | 'idle' | 'waiting' | 'blocked' | 'stopped';
  /** What stands in the way, or what the worker waits for. */
  blockedReason?: WorkerBlockedReason;
  summary?: ExecutionResult;
};

export const blocked = (blockedReason?: WorkerBlockedReason): WorkerCycleResult => ({
  status: 'blocked',
  ...(blockedReason && { blockedReason }),
});

/** For what passes by itself. */
export const waitingFor = (blockedReason: WorkerBlockedReason): WorkerCycleResult => ({
  status: 'waiting',
  blockedReason,
});
