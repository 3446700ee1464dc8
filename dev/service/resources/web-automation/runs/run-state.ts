import { isTerminalWebRun } from '../../../../../shared/contracts/web-runs/web-run.ts';
import type { Clock } from '../../../core/clock.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun } from '../../../records/web-automation.ts';

/** The run as it stands at this moment: once its computer has fallen silent it is over. */
export function asOf(clock: Clock, run: StoredWebRun): StoredWebRun {
  const isHeardOf = Date.parse(run.leaseExpiresAt) > clock.now();
  return isHeardOf ? run : concluded(run, run.leaseExpiresAt);
}

/** Notes that no browser of the run is left, which gives its computer free. */
export function confirmCleanup(db: Records, clock: Clock, run: StoredWebRun): void {
  if (run.cleanupConfirmed) return;
  const { id: _, ...ended } = concluded(run, clock.iso());
  db.webRuns.change(run, { ...ended, cleanupConfirmed: true, updatedAt: clock.iso() });
}

/** What has to be assumed of a run whose end nobody told. */
function concluded(run: StoredWebRun, completedAt: string): StoredWebRun {
  if (isTerminalWebRun(run.status)) return run;
  const isCancelled = run.status === 'CANCEL_REQUESTED' || !run.executionToken;
  const end = isCancelled
    ? ({ status: 'CANCELLED', errorCode: 'CANCELLED' } as const)
    : ({ status: 'ERROR', errorCode: 'EXECUTION_INTERRUPTED' } as const);
  return { ...run, ...end, completedAt, version: run.version + 1 };
}
