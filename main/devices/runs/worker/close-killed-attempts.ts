import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { finalRecord } from './final-record.ts';

/** As long as the automation server may take to begin a session that nobody waits for any more. */
const longestStartMs = 120_000;

type Options = {
  outbox: SqliteResultOutbox;
  /** Ends what sessions are left on the device; succeeds only when none is. */
  sweep: () => Promise<void>;
  /** Whether this process has started the automation server, which then holds nothing from before. */
  isServerNew: boolean;
  /** How long this process has been running. */
  uptimeMs?: number;
};

/**
 * Writes the verdict of runs in whose middle the application was killed, once their device is proven free. Until then
 * they stay as they are. Returns whether the automation server could be asked.
 */
export async function closeKilledAttempts({
  outbox,
  sweep,
  isServerNew,
  uptimeMs = process.uptime() * 1000,
}: Options): Promise<boolean> {
  const killed = outbox.getUnfinishedAttempts().filter(({ isOwn }) => !isOwn);
  if (killed.length === 0) return true;
  try {
    await sweep();
  } catch {
    return false;
  }
  const isNoStartUnderWay = isServerNew || uptimeMs >= longestStartMs;
  for (const { nextSequence, ...attempt } of killed) {
    // No step was noted, so the start of the attempt's session may still be under way.
    if (nextSequence === 0 && !isNoStartUnderWay) continue;
    const ending = finalRecord(attempt, nextSequence, {
      overallVerdict: 'BLOCKED',
      totalDurationMs: 0,
      errorMessage: 'EXECUTION_INTERRUPTED',
      sessionCleanupConfirmed: true,
    });
    outbox.enqueue(ending);
  }
  return true;
}
