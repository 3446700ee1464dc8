import { ensureAttempt } from './attempts.ts';
import type { OutboxDatabase } from './outbox-database.ts';
import { OutboxRecord, redactOutboxRecord } from './outbox-record.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';

/** A record as it lies in the table of events. */
export type StoredRecord = {
  rowid: number;
  id: string;
  attempt_id: string;
  sequence: number;
  record: string;
};

/** Whether a record and its event name the same attempt and sequence, and the owner is the outbox's own. */
export function isConsistent({ event, ...record }: OutboxRecord, userId: string): boolean {
  return (
    record.userId === userId &&
    Boolean(record.projectId) &&
    event.attemptId === record.attemptId &&
    event.sequence === record.sequence
  );
}

export function readStoredRecord(stored: StoredRecord, userId: string): OutboxRecord {
  const record = redactOutboxRecord(OutboxRecord.parse(JSON.parse(stored.record)));
  const isInPlace =
    record.id === stored.id && record.attemptId === stored.attempt_id && record.sequence === stored.sequence;
  if (!isInPlace || !isConsistent(record, userId)) throw new OutboxStorageError();
  return record;
}

/** Fails for a damaged record, and masks texts that were stored before the present rules. Needs a transaction. */
export function checkStoredRecords(
  database: OutboxDatabase,
  stored: readonly StoredRecord[],
  userId: string,
): void {
  for (const { rowid, record: text, ...place } of stored) {
    const record = readStoredRecord({ rowid, record: text, ...place }, userId);
    ensureAttempt(database, record);
    const masked = JSON.stringify(record);
    if (masked !== text) database.run('UPDATE outbox_events SET record = ? WHERE rowid = ?', masked, rowid);
  }
}
