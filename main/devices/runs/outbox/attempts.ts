import type { OutboxDatabase } from './outbox-database.ts';
import type { OutboxRecord } from './outbox-record.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';

/** An attempt that this computer carries out. */
export type LocalAttempt = { attemptId: string; runId: string; projectId: string; fencingToken: number };

/**
 * An attempt after which the device is not known to be free: its clean-up was never proven, or the application was
 * killed while it ran, or could not write its end.
 */
export type UnsettledAttempt = LocalAttempt & {
  /** Whether it has its final record. */
  isComplete: boolean;
  /** Whether any of its steps was noted; then its session had begun. */
  hasSteps: boolean;
  /** One past every event that was ever stored, sent ones included: the place of the final record. */
  nextSequence: number;
  /** Whether this process has begun the attempt, not one that has ended since. */
  isOwn: boolean;
};

export function addAttempt(
  database: OutboxDatabase,
  { attemptId, runId, projectId, fencingToken }: LocalAttempt,
): void {
  database.run(
    'INSERT INTO outbox_executions (attempt_id, run_id, project_id, fencing_token) VALUES (?, ?, ?, ?)',
    attemptId,
    runId,
    projectId,
    fencingToken,
  );
}

/** Notes the attempt of a record, unless it is known already. Returns whether its run is known. */
export function ensureAttempt(database: OutboxDatabase, record: OutboxRecord): boolean {
  const { attemptId, projectId = '', fencingToken } = record;
  const known = database.get<Omit<LocalAttempt, 'attemptId'>>(
    `SELECT run_id AS runId, project_id AS projectId, fencing_token AS fencingToken
      FROM outbox_executions WHERE attempt_id = ?`,
    attemptId,
  );
  if (!known) {
    addAttempt(database, { attemptId, runId: '', projectId, fencingToken });
    return false;
  }
  if (known.projectId !== projectId || known.fencingToken !== fencingToken) {
    throw new OutboxStorageError();
  }
  return known.runId !== '';
}

export function completeAttempt(
  database: OutboxDatabase,
  { attemptId, sessionCleanupConfirmed }: OutboxRecord,
): void {
  database.run(
    'UPDATE outbox_executions SET completed = 1, cleanup_confirmed = ? WHERE attempt_id = ?',
    Number(sessionCleanupConfirmed === true),
    attemptId,
  );
}

export function findUnconfirmedAttempts(database: OutboxDatabase): string[] {
  const attempts = database.all<{ id: string }>(`
    SELECT attempt_id AS id FROM outbox_executions WHERE completed = 0 OR cleanup_confirmed = 0
    UNION
    SELECT attempt_id FROM outbox_events WHERE attempt_id NOT IN (SELECT attempt_id FROM outbox_executions)
    ORDER BY id`);
  return attempts.map(({ id }) => id);
}

export function findUnsettledAttempts(database: OutboxDatabase): Omit<UnsettledAttempt, 'isOwn'>[] {
  const attempts = database.all<LocalAttempt & { completed: number; steps: number; nextSequence: number }>(`
    SELECT attempt.attempt_id AS attemptId, run_id AS runId, project_id AS projectId,
      fencing_token AS fencingToken, coalesce(max(sequence) + 1, 0) AS nextSequence,
      max(completed, count(id) FILTER (WHERE id = 'evt_final_' || attempt.attempt_id)) AS completed,
      count(id) FILTER (WHERE id <> 'evt_final_' || attempt.attempt_id) AS steps
    FROM outbox_executions AS attempt LEFT JOIN outbox_events AS event ON event.attempt_id = attempt.attempt_id
    WHERE completed = 0 OR cleanup_confirmed = 0 GROUP BY attempt.attempt_id ORDER BY attempt.attempt_id`);
  return attempts.map(({ completed, steps, ...attempt }) => ({
    ...attempt,
    isComplete: completed === 1,
    hasSteps: steps > 0,
  }));
}

export function isKnownAttempt(database: OutboxDatabase, attemptId: string): boolean {
  return database.get('SELECT 1 FROM outbox_executions WHERE attempt_id = ?', attemptId) !== undefined;
}

export function findLatestAttempt(database: OutboxDatabase): LocalAttempt | undefined {
  return database.get(`
    SELECT attempt_id AS attemptId, run_id AS runId, project_id AS projectId, fencing_token AS fencingToken
    FROM outbox_executions WHERE run_id <> '' ORDER BY rowid DESC LIMIT 1`);
}

export function freeAttempt(database: OutboxDatabase, attemptId: string): void {
  database.run(
    'UPDATE outbox_executions SET completed = 1, cleanup_confirmed = 1 WHERE attempt_id = ?',
    attemptId,
  );
}
