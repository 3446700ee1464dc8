import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { firstSessionMs, leftSessionMs } from '../../webdriver/session-start-timeout.ts';
import type { NotedClaim } from '../outbox/claim-note.ts';
import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { finalRecord } from './final-record.ts';

type Options = {
  outbox: SqliteResultOutbox;
  platform: MobilePlatform;
  /** A run whose outbox is lost. */
  lost: NotedClaim | undefined;
  /** Whether this process has started the automation server, which then holds nothing of earlier processes. */
  isServerNew: boolean;
  /** Whether the server tells of its sessions, so that none of earlier processes can be left on the device. */
  isListed: boolean;
  /** How long this process has been running. */
  uptimeMs?: number;
};

const interrupted = {
  overallVerdict: 'BLOCKED',
  totalDurationMs: 0,
  errorMessage: 'EXECUTION_INTERRUPTED',
  sessionCleanupConfirmed: true,
} as const;

/**
 * Once a device is proven free, writes the verdict of runs that were cut off, and takes back that others may have left
 * it in use. Returns whether that settles all of them: an earlier process may have asked for a session that is only
 * about to begin.
 */
export function settleAttempts({
  outbox,
  platform,
  lost,
  isServerNew,
  isListed,
  uptimeMs = process.uptime() * 1000,
}: Options): boolean {
  // What nobody can see there ends by itself.
  const longestEndMs = isListed ? 0 : leftSessionMs;
  const isNoSessionLeft = isServerNew || uptimeMs >= longestEndMs;
  // The automation server goes on with a start that nobody waits for any more.
  const isNoStartUnderWay = isServerNew || uptimeMs >= firstSessionMs[platform] + longestEndMs;
  if (lost) {
    if (!isNoStartUnderWay) return false;
    outbox.addEnded(lost, finalRecord(lost, lost.steps, interrupted));
  }
  for (const attempt of outbox.getUnsettledAttempts()) {
    const { attemptId, isComplete, hasSteps, isOwn, nextSequence } = attempt;
    if (!isOwn && !(hasSteps ? isNoSessionLeft : isNoStartUnderWay)) continue;
    if (!isComplete) outbox.enqueue(finalRecord(attempt, nextSequence, interrupted));
    outbox.confirmCleanup(attemptId);
  }
  return outbox.getUnconfirmedAttempts().length === 0;
}
