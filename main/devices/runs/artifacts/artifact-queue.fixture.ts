/*
 * Gives the tests of the queue a real outbox in a temporary folder and screenshots that fit a
 * given attempt. The attempt must have begun in the outbox before its screenshot is accepted.
 */
import { createHash, randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import { tinyPng } from '../../webdriver/scripted-server.fixture.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';
import { owner } from '../outbox/outbox-records.fixture.ts';
import { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import type { QueuedScreenshot } from './queued-screenshot.ts';

/** An outbox on the disk, with a keychain that can be locked. */
export async function openQueue() {
  const { folder, keychain, [Symbol.dispose]: remove } = openTemporaryFolder();
  const path = join(folder.path, 'outbox.sqlite');
  const outbox = await SqliteResultOutbox.open(path, owner, { artifactCipher: folder.cipher });
  // The database is closed before its folder is removed, as some systems keep open files from
  // being deleted.
  onTestFinished(() => {
    outbox.close();
    remove();
  });
  return { path, keychain, outbox, queue: outbox.artifacts };
}

export function screenshotOf({ runId, attemptId, projectId, fencingToken }: LocalAttempt): QueuedScreenshot {
  const bytes = Buffer.from(tinyPng, 'base64');
  // Size and checksum are taken from the real bytes, so `assertPicture` agrees. Each call draws a
  // new idempotency key: two calls make two screenshots, even for one attempt.
  const request = {
    projectId,
    attemptId,
    kind: 'SCREENSHOT' as const,
    fencingToken,
    filename: 'execution-final.png' as const,
    mimeType: 'image/png' as const,
    fileSizeBytes: bytes.length,
    checksumSha256: createHash('sha256').update(bytes).digest('base64'),
    idempotencyKey: randomUUID(),
  };
  return { runId, request, bytes };
}
