import { setImmediate } from 'node:timers/promises';
import type { OsCipher } from '../../../core/storage/os-cipher.ts';
import { ArtifactQueue } from '../artifacts/artifact-queue.ts';
import {
  addAttempt,
  completeAttempt,
  ensureAttempt,
  findLatestAttempt,
  findUnconfirmedAttempts,
  findUnsettledAttempts,
  freeAttempt,
  isKnownAttempt,
  type LocalAttempt,
  type UnsettledAttempt,
} from './attempts.ts';
import { openOutboxDatabase } from './open-outbox-database.ts';
import type { OutboxDatabase } from './outbox-database.ts';
import { identityKeyOf, normalizeIdentity, OutboxIdentity } from './outbox-identity.ts';
import { type OutboxMemory, ownMemory } from './outbox-memory.ts';
import { OutboxRecord, redactOutboxRecord } from './outbox-record.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';
import { checkStoredRecords, isConsistent, readStoredRecord, type StoredRecord } from './stored-records.ts';

export type SqliteResultOutboxOptions = {
  /** Encrypts the screenshots that wait here; without one none are kept. */
  artifactCipher?: OsCipher | undefined;
  memory?: OutboxMemory | undefined;
};

/** A record as it is handed in: the outbox adds its owner and the time. */
export type NewOutboxRecord = Omit<OutboxRecord, 'createdAt' | 'sentAt'>;

/** Sends one batch; returns whether the server has accepted it. */
type SendRecords = (records: OutboxRecord[]) => Promise<boolean>;

const dayMs = 86_400_000;
const checkedAtOnce = 250;
const prunedAtOnce = 1000;
const sentAtOnce = 101;

/** Keeps the results of a device's runs on the disk until the server has them, whatever becomes of the application. */
export class SqliteResultOutbox {
  readonly artifacts: ArtifactQueue;
  readonly #database: OutboxDatabase;
  readonly #userId: string;
  readonly #memory: OutboxMemory;
  /** Raised to stop every flush that began before. */
  #generation = 0;
  #lastFlush: Promise<unknown> = Promise.resolve();

  private constructor(
    database: OutboxDatabase,
    identity: OutboxIdentity,
    { artifactCipher, memory = ownMemory }: SqliteResultOutboxOptions,
  ) {
    this.#database = database;
    this.#userId = identity.userId;
    this.#memory = memory;
    this.artifacts = new ArtifactQueue(database, identity, artifactCipher);
  }

  /** Opens the file at `path`, or makes it. Only its owner can open it. */
  static async open(
    path: string,
    identity: OutboxIdentity,
    options: SqliteResultOutboxOptions = {},
  ): Promise<SqliteResultOutbox> {
    const owner = normalizeIdentity(identity);
    const database = openOutboxDatabase(path, identityKeyOf(owner));
    try {
      const outbox = new SqliteResultOutbox(database, OutboxIdentity.parse(owner), options);
      await outbox.#check(path);
      return outbox;
    } catch (error) {
      database.close();
      throw new OutboxStorageError(error);
    }
  }

  /** Notes an attempt before anything of it happens, so that no kill can hide it. */
  beginExecution(attempt: LocalAttempt): void {
    const { attemptId, runId, projectId, fencingToken } = attempt;
    const isWhole =
      attemptId && runId && projectId && Number.isSafeInteger(fencingToken) && fencingToken >= 1;
    if (!isWhole) throw new OutboxStorageError();
    addAttempt(this.#database, attempt);
    this.#memory.begunAttempts.add(attemptId);
  }

  /**
   * Once this returns, the record is on the disk. If its attempt and sequence are stored already, that record stays.
   */
  enqueue(added: NewOutboxRecord): void {
    const { userId = this.#userId } = added;
    const record = redactOutboxRecord(OutboxRecord.parse({ ...added, userId, createdAt: Date.now() }));
    if (!isConsistent(record, this.#userId)) throw new Error('OUTBOX_EVENT_IDENTITY_MISMATCH');
    const { id, attemptId, sequence } = record;
    this.#database.write(() => {
      const isRunKnown = ensureAttempt(this.#database, record);
      const place = 'SELECT 1 FROM outbox_events WHERE attempt_id = ? AND sequence = ?';
      if (this.#database.get(place, attemptId, sequence)) return;
      this.#database.run(
        'INSERT INTO outbox_events (id, attempt_id, sequence, record) VALUES (?, ?, ?, ?)',
        id,
        attemptId,
        sequence,
        JSON.stringify(record),
      );
      if (record.isFinal && isRunKnown) completeAttempt(this.#database, record);
    });
  }

  /** Notes an attempt and its end at once: between the two, nobody would know which place the end has. */
  addEnded(attempt: LocalAttempt, end: NewOutboxRecord): void {
    this.#database.write(() => {
      this.beginExecution(attempt);
      this.enqueue(end);
    });
  }

  /** Sends what is pending, after every earlier flush; returns how many records the server has accepted. */
  flush(send: SendRecords, attemptId?: string, userId?: string): Promise<number> {
    const generation = this.#generation;
    const flushed = this.#lastFlush.then(() => this.#replay(send, generation, attemptId, userId));
    this.#lastFlush = flushed.catch(() => {});
    return flushed;
  }

  /** Unsent records, by attempt and then by sequence. */
  getPending(attemptId?: string, userId = this.#userId): OutboxRecord[] {
    const stored = this.#readPending(attemptId);
    if (userId !== this.#userId) return [];
    try {
      return stored.map((record) => readStoredRecord(record, userId));
    } catch {
      throw new OutboxStorageError();
    }
  }

  markSent(ids: readonly string[]): void {
    const now = Date.now();
    this.#database.write(() => {
      for (const id of ids) {
        this.#database.run('UPDATE outbox_events SET sent_at = ? WHERE id = ? AND sent_at IS NULL', now, id);
      }
    });
  }

  /** The attempts after which the device is not known to be free. */
  getUnconfirmedAttempts(): string[] {
    return findUnconfirmedAttempts(this.#database);
  }

  /** The same attempts, with what it takes to settle them. */
  getUnsettledAttempts(): UnsettledAttempt[] {
    return findUnsettledAttempts(this.#database).map((attempt) => ({
      ...attempt,
      isOwn: this.#memory.begunAttempts.has(attempt.attemptId),
    }));
  }

  /** Whether the attempt is over, its device free, and the server has all of it. */
  isSettled(attemptId: string): boolean {
    return this.#readPending(attemptId).length === 0 && !this.getUnconfirmedAttempts().includes(attemptId);
  }

  /** Whether the attempt was ever begun, as far as this file tells. */
  knows(attemptId: string): boolean {
    return isKnownAttempt(this.#database, attemptId);
  }

  /** The attempt that was begun last. */
  getLatestAttempt(): LocalAttempt | undefined {
    return findLatestAttempt(this.#database);
  }

  /**
   * Notes that an attempt has left its device free. If the server has heard otherwise, the final record goes out again,
   * changed in this alone.
   */
  confirmCleanup(attemptId: string): void {
    this.#database.write(() => {
      const last = this.#database.get<StoredRecord & { sent_at: number | null }>(
        'SELECT rowid, * FROM outbox_events WHERE attempt_id = ? ORDER BY sequence DESC LIMIT 1',
        attemptId,
      );
      const record = last && readStoredRecord(last, this.#userId);
      if (record?.isFinal && !record.sessionCleanupConfirmed) {
        const sentAt = last?.sent_at ?? undefined;
        this.#database.run(
          'UPDATE outbox_events SET record = ?, sent_at = NULL WHERE rowid = ?',
          JSON.stringify({ ...record, sentAt, sessionCleanupConfirmed: true }),
          last?.rowid ?? 0,
        );
      }
      freeAttempt(this.#database, attemptId);
    });
  }

  /** Whether the server will never take what is pending of an attempt, as far as this process knows. */
  isRefused(attemptId: string): boolean {
    return this.#memory.refusedAttempts.has(attemptId);
  }

  /** Keeps what the server refuses, but nobody waits for it any more. What it had taken before counts as sent. */
  noteRefusal(attemptId: string): void {
    this.#memory.refusedAttempts.add(attemptId);
    const known = this.getPending(attemptId).filter(({ sentAt }) => sentAt !== undefined);
    this.markSent(known.map(({ id }) => id));
  }

  /**
   * Drops what the server has had for some time, a part of it at each call, as nobody may wait for thousands. Events of
   * attempts that are not settled stay: the final record may have to be written, or to go out again.
   */
  pruneSent(retentionMs = dayMs): void {
    if (!(retentionMs >= 0 && Number.isFinite(retentionMs))) throw new Error('OUTBOX_RETENTION_INVALID');
    this.#database.run(
      `DELETE FROM outbox_events WHERE rowid IN (
        SELECT rowid FROM outbox_events WHERE sent_at <= ?
          AND attempt_id NOT IN (SELECT attempt_id FROM outbox_executions WHERE completed = 0 OR cleanup_confirmed = 0) LIMIT ?)`,
      Date.now() - retentionMs,
      prunedAtOnce,
    );
  }

  clearAll(): void {
    this.#generation += 1;
    this.#database.write(() => {
      this.#database.run('DELETE FROM outbox_events');
      this.#database.run('DELETE FROM outbox_artifacts');
    });
  }

  close(): void {
    if (!this.#database.isOpen) return;
    this.#generation += 1;
    this.#database.close();
  }

  async #replay(send: SendRecords, generation: number, attemptId?: string, userId?: string): Promise<number> {
    if (this.#generation !== generation) return 0;
    const pending = this.getPending(attemptId, userId);
    let sent = 0;
    while (sent < pending.length) {
      const batch = pending.slice(sent, sent + sentAtOnce);
      const ids = batch.map(({ id }) => id);
      const isAccepted = await send(batch);
      if (!isAccepted || this.#generation !== generation) break;
      this.markSent(ids);
      sent += batch.length;
    }
    return sent;
  }

  #readPending(attemptId?: string): StoredRecord[] {
    const pending = 'SELECT rowid, * FROM outbox_events WHERE sent_at IS NULL';
    return attemptId === undefined
      ? this.#database.all(`${pending} ORDER BY attempt_id, sequence`)
      : this.#database.all(`${pending} AND attempt_id = ? ORDER BY sequence`, attemptId);
  }

  /**
   * Checks the whole file once in each process, in parts: thousands of records at once would hold up the application.
   */
  async #check(path: string): Promise<void> {
    if (this.#memory.checkedFiles.has(path)) {
      this.#checkRecords(this.#readPending());
      return;
    }
    const next = 'SELECT rowid, * FROM outbox_events WHERE rowid > ? ORDER BY rowid LIMIT ?';
    let last = 0;
    for (;;) {
      const stored = this.#database.all<StoredRecord>(next, last, checkedAtOnce);
      this.#checkRecords(stored);
      last = stored.at(-1)?.rowid ?? last;
      if (stored.length < checkedAtOnce) break;
      await setImmediate();
    }
    const found = this.#database.get<{ quick_check: string }>('PRAGMA quick_check');
    if (found?.quick_check !== 'ok') throw new OutboxStorageError();
    this.#memory.checkedFiles.add(path);
  }

  #checkRecords(stored: readonly StoredRecord[]): void {
    if (stored.length === 0) return;
    this.#database.write(() => checkStoredRecords(this.#database, stored, this.#userId));
  }
}
