import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { finalRecord } from './final-record.ts';

/** As long as the automation server may take to begin a session that nobody waits for any more. */
const longestStartMs = 120_000;

type Options = {
  outbox: SqliteResultOutbox;
  /** Whether this process has started the automation server, which then holds nothing of earlier processes. */
  isServerNew: boolean;
  /** How long this process has been running. */
  uptimeMs?: number;
};

/**
 * Once a device is proven free, writes the verdict of runs that were cut off, and takes back that others may have left
 * it in use. Returns whether that settles all of them: an earlier process may have asked for a session that is only
 * about to begin.
 */
export function settleAttempts({
  outbox,
  isServerNew,
  uptimeMs = process.uptime() * 1000,
}: Options): boolean {
  const isNoStartUnderWay = isServerNew || uptimeMs >= longestStartMs;
  for (const attempt of outbox.getUnsettledAttempts()) {
    const { attemptId, isComplete, hasSteps, isOwn, nextSequence } = attempt;
    if (!isOwn && !hasSteps && !isNoStartUnderWay) continue;
    if (!isComplete) {
      const ending = finalRecord(attempt, nextSequence, {
        overallVerdict: 'BLOCKED',
        totalDurationMs: 0,
        errorMessage: 'EXECUTION_INTERRUPTED',
        sessionCleanupConfirmed: true,
      });
      outbox.enqueue(ending);
    }
    outbox.confirmCleanup(attemptId);
  }
  return outbox.getUnconfirmedAttempts().length === 0;
}
