/*
 * Keeps encrypted screenshots in a table of the outbox until the server has them. `enqueue` stores
 * one for an attempt that has begun, `claim` lends the oldest due one for a limited time, and
 * `acknowledge`, `renewExpired` or `failed` settle it. These three act only while the row still
 * bears the lease token of the claim, so a holder whose screenshot was lent out again can change
 * nothing.
 */
import { randomUUID } from 'node:crypto';
import {
  ArtifactUploadError,
  type ArtifactUploadErrorCode,
} from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import { FinalScreenshotUploadRequest } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import type { OsCipher } from '../../../core/storage/os-cipher.ts';
import type { OutboxDatabase } from '../outbox/outbox-database.ts';
import type { OutboxIdentity } from '../outbox/outbox-identity.ts';
import { type ArtifactRow, assertPicture, openScreenshot, sealScreenshot } from './artifact-envelope.ts';
import { type ClaimedArtifact, type QueuedScreenshot, refuseScreenshot } from './queued-screenshot.ts';

const mostArtifacts = 24;
const mostBytes = 104_857_600;
/**
 * Ciphertext is larger than its picture: base64 alone adds a third, and the request comes on top.
 */
const mostCiphertext = 1.5 * mostBytes;
/**
 * Longer than the two uploads of at most 30 s each that one claim may lead to.
 */
const leaseMs = 120_000;
const mostTries = 8;
/**
 * Doubled before its first use, so the first wait is 10 s.
 */
const firstDelayMs = 5000;
const longestDelayMs = 300_000;

/** Failures that pass by themselves or with the next start of the worker. */
const passingCodes: readonly ArtifactUploadErrorCode[] = [
  'AUTH_REQUIRED',
  'SCOPE_REJECTED',
  'UPLOAD_FAILED',
  'RESERVATION_EXPIRED',
  'CANCELLED',
];

/** The encrypted screenshots of an outbox that wait for their upload. */
export class ArtifactQueue {
  readonly #database: OutboxDatabase;
  readonly #identity: OutboxIdentity;
  readonly #cipher: OsCipher | undefined;

  constructor(database: OutboxDatabase, identity: OutboxIdentity, cipher?: OsCipher) {
    this.#database = database;
    this.#identity = identity;
    this.#cipher = cipher;
  }

  canCapture(): boolean {
    return this.#database.isOpen && this.#cipher?.available() === true;
  }

  /** Keeps a screenshot; one that is kept already stays as it is. */
  async enqueue({ runId, bytes, ...screenshot }: QueuedScreenshot): Promise<void> {
    const cipher = this.#unlock();
    // Parsing also puts the keys into the schema's order, on which the later comparisons of
    // `request_json` rely.
    const request = FinalScreenshotUploadRequest.parse(screenshot.request);
    await assertPicture({ bytes, request });
    // The first idempotency key becomes the lasting `captureId`; later reservations get keys of
    // their own.
    const { idempotencyKey: captureId, attemptId, projectId, fencingToken, fileSizeBytes } = request;
    const createdAt = Date.now();
    const sealed = { captureId, runId, request, bytes, createdAt };
    const ciphertext = sealScreenshot(cipher, this.#identity, sealed);
    const requestJson = JSON.stringify(request);
    // All that needs waiting is done by now: the callback is synchronous, so nothing of this
    // process comes between the checks and the insert.
    this.#database.write(() => {
      const attempt = `SELECT 1 FROM outbox_executions
        WHERE attempt_id = ? AND run_id = ? AND project_id = ? AND fencing_token = ?`;
      if (!this.#database.get(attempt, attemptId, runId, projectId, fencingToken)) refuseScreenshot();
      const known = this.#database.get<Pick<ArtifactRow, 'run_id' | 'request_json'>>(
        'SELECT run_id, request_json FROM outbox_artifacts WHERE capture_id = ?',
        captureId,
      );
      // The same screenshot again is no error, and passes even when the queue is full, as room is
      // checked only afterwards. The same key with another run or request is refused.
      if (known) {
        if (known.run_id !== runId || known.request_json !== requestJson) refuseScreenshot();
        return;
      }
      this.#assertRoom(fileSizeBytes, ciphertext.length);
      this.#database.run(
        `INSERT INTO outbox_artifacts (capture_id, reservation_id, attempt_id, run_id, project_id,
          fencing_token, file_size_bytes, request_json, ciphertext, created_at)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        captureId,
        captureId,
        attemptId,
        runId,
        projectId,
        fencingToken,
        fileSizeBytes,
        requestJson,
        ciphertext,
        createdAt,
      );
    });
  }

  /** Takes the oldest screenshot that is due. One that cannot be read is given up. */
  async claim(now = Date.now()): Promise<ClaimedArtifact | undefined> {
    // Comes before the lease, so that a locked keychain leaves every screenshot as it was.
    const cipher = this.#unlock();
    // Choosing and leasing are one statement, so two claims cannot get the same row. A lease that
    // ends exactly now counts as over.
    const row = this.#database.get<ArtifactRow>(
      `UPDATE outbox_artifacts SET lease_token = ?, lease_until = ? WHERE capture_id = (
        SELECT capture_id FROM outbox_artifacts WHERE blocked = 0 AND retry_after <= ? AND lease_until <= ?
          ORDER BY created_at, capture_id LIMIT 1) RETURNING *`,
      randomUUID(),
      now + leaseMs,
      now,
      now,
    );
    if (!row) return undefined;
    try {
      // Without `await` a rejection would leave the method past the `catch`, and the unreadable
      // row would be claimed again after its lease.
      return await openScreenshot(cipher, this.#identity, row);
    } catch (cause) {
      const error = new ArtifactUploadError('STORAGE_UNAVAILABLE', false, { cause });
      // Not retryable, so the row is blocked at once. Its code is not among `passingCodes`, so
      // `resumeRetryable` leaves it blocked.
      this.failed({ captureId: row.capture_id, leaseToken: row.lease_token }, error, now);
      throw error;
    }
  }

  /** Drops a screenshot that the server has. */
  acknowledge({ captureId, leaseToken, request }: ClaimedArtifact): void {
    // After a renewal the item from `claim` no longer fits `reservation_id`; the renewed one has
    // to be handed in.
    this.#database.run(
      'DELETE FROM outbox_artifacts WHERE capture_id = ? AND lease_token = ? AND reservation_id = ?',
      captureId,
      leaseToken,
      request.idempotencyKey,
    );
  }

  /** Lets a screenshot ask for a new reservation. Returns undefined if another upload has taken it over. */
  renewExpired(item: ClaimedArtifact): ClaimedArtifact | undefined {
    const request = { ...item.request, idempotencyKey: randomUUID() };
    // Key, request and ciphertext change together, because `openScreenshot` refuses a row where
    // they disagree.
    const renewed = this.#database.run(
      `UPDATE outbox_artifacts SET reservation_id = ?, request_json = ?, ciphertext = ?
        WHERE capture_id = ? AND lease_token = ? AND reservation_id = ?`,
      request.idempotencyKey,
      JSON.stringify(request),
      sealScreenshot(this.#unlock(), this.#identity, { ...item, request }),
      item.captureId,
      item.leaseToken,
      item.request.idempotencyKey,
    );
    return renewed > 0 ? { ...item, request } : undefined;
  }

  /** Puts a screenshot off, longer after each failure, or gives it up. */
  failed(
    { captureId, leaseToken }: Pick<ClaimedArtifact, 'captureId' | 'leaseToken'>,
    { code, retryable }: ArtifactUploadError,
    now = Date.now(),
  ): void {
    // SQLite reads the old `attempts` on the right side. The third failure finds 2 there and waits
    // 5000 << 3 = 40,000 ms; from the sixth on it is 300,000. The eighth blocks, whatever the
    // error. Clearing the token makes a second report of the same claim do nothing.
    this.#database.run(
      `UPDATE outbox_artifacts SET attempts = attempts + 1, blocked = (? OR attempts + 1 >= ${mostTries}),
        last_code = ?, lease_token = NULL, lease_until = 0,
        retry_after = ? + min(${longestDelayMs}, ${firstDelayMs} << min(attempts + 1, 6))
        WHERE capture_id = ? AND lease_token = ?`,
      Number(!retryable),
      code,
      now,
      captureId,
      leaseToken,
    );
  }

  /** Tries again what was given up for a reason that may be gone by now. */
  resumeRetryable(): void {
    // Resetting `attempts` grants eight new tries, and `retry_after` 0 makes the screenshot due at
    // once.
    this.#database.run(
      `UPDATE outbox_artifacts
        SET blocked = 0, attempts = 0, retry_after = 0, lease_token = NULL, lease_until = 0
        WHERE blocked = 1 AND last_code IN (${passingCodes.map((code) => `'${code}'`)})`,
    );
  }

  counts(): { pending: number; blocked: number } {
    // `pending` includes the blocked ones. On an empty table `total` gives 0, where `sum` would
    // give NULL.
    const counts = this.#database.get<{ pending: number; blocked: number }>(
      'SELECT count(*) AS pending, total(blocked) AS blocked FROM outbox_artifacts',
    );
    return counts ?? refuseScreenshot();
  }

  #unlock(): OsCipher {
    return this.#cipher?.available() ? this.#cipher : refuseScreenshot();
  }

  #assertRoom(addedBytes: number, addedCiphertext: number): void {
    const kept = this.#database.get<{ count: number; bytes: number; ciphertext: number }>(
      `SELECT count(*) AS count, total(file_size_bytes) AS bytes, total(length(ciphertext)) AS ciphertext
        FROM outbox_artifacts`,
    );
    const { count, bytes, ciphertext } = kept ?? refuseScreenshot();
    // Blocked screenshots take up room as well. An exact fit is still allowed: the 24th is kept,
    // the 25th refused.
    const hasRoom =
      count < mostArtifacts &&
      bytes + addedBytes <= mostBytes &&
      ciphertext + addedCiphertext <= mostCiphertext;
    if (!hasRoom) refuseScreenshot();
  }
}
