/*
 * Tests the queue against a real database file: what it accepts, how much it holds, how leases and
 * delays run out, and what is given up. Times are handed to `claim` and `failed` as numbers, so no
 * test has to wait. A second connection to the same file changes rows behind the queue's back.
 */
import { readFileSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { expect, onTestFinished, test } from 'vitest';
import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import { localAttempt } from '../outbox/outbox-records.fixture.ts';
import { openQueue, screenshotOf } from './artifact-queue.fixture.ts';

async function setUp() {
  const { outbox, path, ...opened } = await openQueue();
  const { queue } = opened;
  outbox.beginExecution(localAttempt());
  // For tests that expect a screenshot. Where none should be due, they ask `queue.claim` directly.
  const claim = async (now?: number) => {
    const item = await queue.claim(now);
    if (!item) throw new Error('No screenshot is due');
    return item;
  };
  const file = new DatabaseSync(path);
  onTestFinished(() => file.close());
  return { ...opened, path, claim, change: (sql: string) => file.exec(sql) };
}

const failure = (code: ArtifactUploadError['code'], isPassing = false) =>
  new ArtifactUploadError(code, isPassing);

test('keeps a screenshot once, encrypted, and only for the attempt that it belongs to', async () => {
  const { queue, path, keychain } = await setUp();
  const screenshot = screenshotOf(localAttempt());
  await queue.enqueue(screenshot);
  await queue.enqueue(screenshot);
  expect(queue.counts()).toEqual({ pending: 1, blocked: 0 });
  // Fresh rows are in SQLite's write-ahead log, so that is the file to search. The envelope holds
  // the picture as base64, hence the search for that text.
  expect(readFileSync(`${path}-wal`).includes(screenshot.bytes.toString('base64'))).toBe(false);

  // Another run, another fencing token, an attempt that never began, and bytes that don't match
  // their request.
  const others = [
    { ...screenshot, runId: 'run_2' },
    screenshotOf({ ...localAttempt(), fencingToken: 8 }),
    screenshotOf(localAttempt('a2')),
    { ...screenshotOf(localAttempt()), bytes: Buffer.from('no picture') },
  ];
  for (const other of others) await expect(queue.enqueue(other)).rejects.toThrow();
  keychain.isUnlocked = false;
  expect(queue.canCapture()).toBe(false);
  await expect(queue.enqueue(screenshotOf(localAttempt()))).rejects.toThrow('STORAGE_UNAVAILABLE');
  expect(queue.counts()).toEqual({ pending: 1, blocked: 0 });
});

test('has room for 24 screenshots and 100 MiB', async () => {
  const { queue, change } = await setUp();
  for (let count = 0; count < 24; count += 1) await queue.enqueue(screenshotOf(localAttempt()));
  await expect(queue.enqueue(screenshotOf(localAttempt()))).rejects.toThrow('STORAGE_UNAVAILABLE');
  // One row is left, and it alone fills the 100 MiB, so the count cannot be the cause of the next
  // refusal.
  change('DELETE FROM outbox_artifacts WHERE rowid > 1');
  change('UPDATE outbox_artifacts SET file_size_bytes = 104857600');
  await expect(queue.enqueue(screenshotOf(localAttempt()))).rejects.toThrow('STORAGE_UNAVAILABLE');
});

test('lends each one to nobody else, until its lease is over', async () => {
  const { queue, claim } = await setUp();
  for (const screenshot of [screenshotOf(localAttempt()), screenshotOf(localAttempt())]) {
    await queue.enqueue(screenshot);
  }
  const now = Date.now();
  const first = await claim(now);
  // One millisecond before the first lease ends, only the second screenshot is free; after that
  // there is none.
  expect((await claim(now + 119_999)).captureId).not.toBe(first.captureId);
  expect(await queue.claim(now + 119_999)).toBeUndefined();

  const again = await claim(now + 120_000);
  expect({ ...again, leaseToken: first.leaseToken }).toEqual(first);
  // `first` holds the old lease token, so none of these three calls finds a row. Otherwise the
  // failure would show up as blocked.
  queue.acknowledge(first);
  queue.failed(first, failure('UPLOAD_CONFLICT'));
  expect(queue.renewExpired(first)).toBeUndefined();
  expect(queue.counts()).toEqual({ pending: 2, blocked: 0 });
  queue.acknowledge(again);
  expect(queue.counts().pending).toBe(1);
});

test('tries later and later, and gives up after the eighth failure', async () => {
  const { queue, claim } = await setUp();
  await queue.enqueue(screenshotOf(localAttempt()));
  let now = Date.now();
  // The doubling would give 320 s for the sixth failure, but 300 s is the longest delay.
  for (const seconds of [10, 20, 40, 80, 160, 300, 300]) {
    queue.failed(await claim(now), failure('UPLOAD_FAILED', true), now);
    now += seconds * 1000;
    expect(await queue.claim(now - 1), `${seconds} s`).toBeUndefined();
  }
  queue.failed(await claim(now), failure('UPLOAD_FAILED', true), now);
  expect(queue.counts()).toEqual({ pending: 1, blocked: 1 });
  // `now` is 910 s ahead of the clock. The last claim uses the real time and works because the
  // delay is reset to 0.
  queue.resumeRetryable();
  await claim();
});

test('gives up for good what can never be sent', async () => {
  const { queue, claim, change } = await setUp();
  for (const code of ['AUTH_REQUIRED', 'PROTOCOL_UNSUPPORTED'] as const) {
    await queue.enqueue(screenshotOf(localAttempt()));
    queue.failed(await claim(), failure(code));
  }
  await queue.enqueue(screenshotOf(localAttempt()));
  // The waiting row gets the ciphertext of another, which names another capture, so opening it
  // fails.
  change(
    `UPDATE outbox_artifacts SET ciphertext = (SELECT ciphertext FROM outbox_artifacts LIMIT 1) WHERE blocked = 0`,
  );
  await expect(queue.claim()).rejects.toThrow('STORAGE_UNAVAILABLE');
  expect(queue.counts()).toEqual({ pending: 3, blocked: 3 });
  queue.resumeRetryable();
  // Only `AUTH_REQUIRED` is freed. Pending counts the blocked ones too, so it stays at 3.
  expect(queue.counts()).toEqual({ pending: 3, blocked: 2 });
});
