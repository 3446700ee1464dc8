import type { OutboxDatabase } from './outbox-database.ts';
import type { OutboxRecord } from './outbox-record.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';

/** An attempt that this computer carries out. */
export type LocalAttempt = { attemptId: string; runId: string; projectId: string; fencingToken: number };

/** An attempt without its final record: it still runs, or the application was killed while it ran. */
export type UnfinishedAttempt = LocalAttempt & {
  /** The final record's place: one past every event that was ever stored, sent ones included. */
  nextSequence: number;
  /** Whether this process has begun the attempt, not one that was killed. */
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

/** A record whose run is not known cannot be completed, so its attempt is left out. */
export function findUnfinishedAttempts(database: OutboxDatabase): Omit<UnfinishedAttempt, 'isOwn'>[] {
  return database.all(`
    SELECT attempt_id AS attemptId, run_id AS runId, project_id AS projectId, fencing_token AS fencingToken,
      (SELECT coalesce(max(sequence) + 1, 0) FROM outbox_events AS event
        WHERE event.attempt_id = attempt.attempt_id) AS nextSequence
    FROM outbox_executions AS attempt WHERE completed = 0 AND run_id <> '' ORDER BY attempt_id`);
}
