/*
 * Runs the outbox on real files and checks them through a second SQLite connection as well as
 * through its own methods. `open` shares the memory of this process, so a path opened before gets
 * only its pending records checked; `openAnew` brings an empty memory and so forces the check of
 * the whole file. The tests go from ownership and layout through storing, masking and recovery
 * after a kill to the order of flushes and closing.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { fileURLToPath } from 'node:url';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import { OUTBOX_FILE_NAME, outboxFileName } from './outbox-file-name.ts';
import { OutboxMemory } from './outbox-memory.ts';
import { finalRecord, localAttempt, owner, record } from './outbox-records.fixture.ts';
import { SqliteResultOutbox } from './sqlite-result-outbox.ts';

const unavailable = 'OUTBOX_STORAGE_UNAVAILABLE';

let path: string;

beforeEach(() => {
  const temporary = openTemporaryFolder();
  path = join(temporary.folder.path, 'mobile-outbox', outboxFileName(owner, 'android', 'phone-1'));
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => temporary[Symbol.dispose]();
});

async function open(identity = owner, memory?: OutboxMemory) {
  const outbox = await SqliteResultOutbox.open(path, identity, { memory });
  // Closing twice does no harm, as `close` returns at once when the database is no longer open;
  // tests may therefore close early themselves.
  onTestFinished(() => outbox.close());
  return outbox;
}

/** Opens the file like a process that has not seen it before. */
const openAnew = () => open(owner, new OutboxMemory());

/** Looks at the file, or changes it, behind the outbox's back. */
function inFile<Result>(work: (file: DatabaseSync) => Result): Result {
  const file = new DatabaseSync(path);
  try {
    return work(file);
  } finally {
    file.close();
  }
}

const placesOf = (records: { attemptId: string; sequence: number }[]) =>
  records.map(({ attemptId, sequence }) => `${attemptId}/${sequence}`);

test('keeps its file from everybody else, and opens it for its owner alone', async () => {
  (await open()).close();
  expect(basename(path)).toMatch(OUTBOX_FILE_NAME);
  // The mask drops the bits for the kind of file and leaves the permissions.
  expect(statSync(dirname(path)).mode & 0o777).toBe(0o700);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(inFile((file) => file.prepare('PRAGMA user_version').get())).toEqual({ user_version: 3 });

  for (const other of [
    { agentId: 'agt_2' },
    { userId: 'usr_emma' },
    { serverUrl: 'https://other.example' },
  ]) {
    await expect(open({ ...owner, ...other })).rejects.toThrow(unavailable);
  }
  // The default port and the final slash vanish when the address is normalized, so the identity
  // key is the same. Opening here also shows that the refusals before it left the file usable.
  await open({ ...owner, serverUrl: 'https://tests.example:443/' });
});

test.each([
  { serverUrl: 'http://tests.example' },
  { serverUrl: 'https://me@tests.example' },
  { serverUrl: 'https://tests.example/api' },
  { serverUrl: 'no address' },
  { userId: '' },
])('makes no file for %j', async (part) => {
  // The identity is normalized before the database is opened and outside the `try`, so this error
  // arrives unwrapped and no file has been made.
  await expect(open({ ...owner, ...part })).rejects.toThrow('OUTBOX_IDENTITY_INVALID');
  expect(() => statSync(path)).toThrow();
});

// The first four changes break the layout: version 4 has no table list, version 0 must have no
// tables, a listed table is gone, or the column names differ. The last two break a stored record
// instead.
test.each([
  ['a later version', 'PRAGMA user_version = 4'],
  ['tables of somebody else', 'PRAGMA user_version = 0'],
  ['a missing table', 'DROP TABLE outbox_executions'],
  ['a queue of another form', 'ALTER TABLE outbox_artifacts RENAME COLUMN blocked TO held'],
  ['a record that is none', `UPDATE outbox_events SET record = '{"secret":"x"}'`],
  ['a record in the wrong place', 'UPDATE outbox_events SET sequence = 4'],
])('refuses a file with %s, and leaves it as it is', async (_, change) => {
  const outbox = await open();
  outbox.enqueue(record(0));
  // Once sent, the record is no longer among the pending ones, so only the full check that
  // `openAnew` forces can come upon it.
  outbox.markSent(['evt_a1_0']);
  outbox.close();
  inFile((file) => file.exec(change));
  const before = readFileSync(path);
  await expect(openAnew()).rejects.toThrow(unavailable);
  expect(readFileSync(path).equals(before)).toBe(true);
});

test('takes over a file of the first version', async () => {
  const outbox = await open();
  outbox.enqueue(record(0));
  outbox.markSent(['evt_a1_0']);
  outbox.close();
  inFile((file) =>
    file.exec('DROP TABLE outbox_executions; DROP TABLE outbox_artifacts; PRAGMA user_version = 1'),
  );
  const taken = await openAnew();
  // The table of attempts was dropped, so `a1` can only be known again from its stored event.
  expect(taken.getUnconfirmedAttempts()).toEqual(['a1']);
  taken.confirmCleanup('a1');
  expect(taken.getUnconfirmedAttempts()).toEqual([]);
});

test('stores each place of an attempt once, and nothing that contradicts itself', async () => {
  const outbox = await open();
  outbox.beginExecution(localAttempt());
  expect(() => outbox.beginExecution(localAttempt())).toThrow(unavailable);
  // A token of 0 fails in `beginExecution` itself, before anything is written.
  expect(() => outbox.beginExecution({ ...localAttempt('a2'), fencingToken: 0 })).toThrow(unavailable);

  outbox.enqueue(record(0));
  // The place `a1/0` is taken, so this returns quietly and the first record stays.
  outbox.enqueue(record(0));
  // Place 1 is free, but the id is taken, and ids are unique across the file.
  expect(() => outbox.enqueue({ ...record(1), id: 'evt_a1_0' })).toThrow(unavailable);
  expect(() => outbox.enqueue({ ...record(1), fencingToken: 8 })).toThrow(unavailable);
  // Each part makes the record disagree with the owner or with its own event, as sequence 1 with
  // an event of sequence 2. That is found before the transaction starts, hence the other message.
  const mismatches = [{ userId: 'usr_emma' }, { projectId: undefined }, { event: record(2).event }];
  for (const part of mismatches) {
    expect(() => outbox.enqueue({ ...record(1), ...part })).toThrow('OUTBOX_EVENT_IDENTITY_MISMATCH');
  }
  expect(placesOf(outbox.getPending())).toEqual(['a1/0']);
  expect(outbox.getPending('a1', 'usr_emma')).toEqual([]);
});

test('takes over an attempt with its end or not at all', async () => {
  const outbox = await open();
  // The attempt is added first, then token 8 clashes with its 7. Both steps share one transaction,
  // so the attempt is undone too.
  expect(() => outbox.addEnded(localAttempt(), { ...finalRecord(4), fencingToken: 8 })).toThrow(unavailable);
  expect(outbox.knows('a1')).toBe(false);
  outbox.addEnded(localAttempt(), finalRecord(4));
  expect(placesOf(outbox.getPending())).toEqual(['a1/4']);
  expect(outbox.getUnconfirmedAttempts()).toEqual([]);
});

test('masks secrets before they reach the disk, and those of former rules when it is opened anew', async () => {
  const outbox = await open();
  const { event } = record(0);
  outbox.enqueue(
    record(0, 'a1', {
      event: { ...event, actual: 'password: hunter2', errorMessage: 'token=hunter2' },
      errorMessage: 'pin hunter2',
    }),
  );
  outbox.markSent(['evt_a1_0']);
  // While the outbox is open, fresh writes may still be in the write-ahead log, so both files are
  // read. Latin-1 turns each byte into one character, which keeps binary content searchable.
  const files = () => [path, `${path}-wal`].map((file) => readFileSync(file, 'latin1')).join();
  expect(files()).toContain('***MASKED***');
  expect(files()).not.toContain('hunter2');

  // Puts the plain text back, as weaker masking rules would have left it.
  inFile((file) => file.exec(`UPDATE outbox_events SET record = replace(record, '***MASKED***', 'hunter2')`));
  outbox.close();
  await openAnew();
  expect(inFile((file) => file.prepare('SELECT record FROM outbox_events').get())).toEqual({
    record: expect.not.stringContaining('hunter2'),
  });
});

test('a process that was killed leaves its records, and its open attempts to whoever comes next', async () => {
  const fixture = fileURLToPath(new URL('./killed-outbox.fixture.ts', import.meta.url));
  const killed = spawn(process.execPath, [fixture, path], { stdio: 'inherit' });
  // No exit code but a signal: the process had no chance to close its outbox.
  expect(await once(killed, 'exit')).toEqual([null, 'SIGKILL']);

  const outbox = await open();
  outbox.beginExecution(localAttempt('a4'));
  expect(placesOf(outbox.getPending())).toEqual(['a1/0']);
  outbox.markSent(['evt_a1_0']);
  expect(() => outbox.pruneSent(-1)).toThrow('OUTBOX_RETENTION_INVALID');
  // With a retention of 0 the limit is the present moment, so the record just sent qualifies.
  // `evt_a2_0` was not pending either, yet it stays because its attempt is unsettled.
  outbox.pruneSent(0);
  expect(inFile((file) => file.prepare('SELECT id FROM outbox_events').all())).toEqual([{ id: 'evt_a2_0' }]);
  // `isOwn` depends on the memory that the tests here share, so no other test may begin `a2` or
  // `a3` with success.
  const unfinished = { isComplete: false, hasSteps: false, nextSequence: 0, isOwn: false };
  expect(outbox.getUnsettledAttempts()).toEqual([
    { ...localAttempt('a2'), ...unfinished, hasSteps: true, nextSequence: 1 },
    { ...localAttempt('a3'), ...unfinished },
    { ...localAttempt('a4'), ...unfinished, isOwn: true },
  ]);

  // Place 1 follows the stored 0. This end confirms the cleanup, so `a2` is settled; that of `a3`
  // does not, so `a3` is complete but still listed.
  outbox.enqueue(finalRecord(1, 'a2'));
  outbox.enqueue(finalRecord(0, 'a3', false));
  expect(outbox.getUnsettledAttempts()).toMatchObject([
    { attemptId: 'a3', isComplete: true },
    { attemptId: 'a4' },
  ]);
  expect(outbox.getUnconfirmedAttempts()).toEqual(['a3', 'a4']);

  // The server has heard that the phone may not be free, and hears otherwise as soon as that is proven.
  outbox.markSent(['evt_a3_0']);
  // Must spare the final record of `a3`, although it is sent: `confirmCleanup` rewrites it and
  // makes it pending again.
  outbox.pruneSent(0);
  outbox.confirmCleanup('a3');
  expect(outbox.getPending('a3')).toMatchObject([{ sequence: 0, sessionCleanupConfirmed: true }]);
  expect(outbox.getUnconfirmedAttempts()).toEqual(['a4']);
});

test('sends batch by batch, stops at a refusal and goes on from there', async () => {
  const outbox = await open();
  for (let sequence = 0; sequence < 250; sequence += 1) outbox.enqueue(record(sequence));
  outbox.enqueue(record(0, 'a0'));
  const batches: number[] = [];
  // `push` returns the new length, which is the number of the call, so only the second batch is
  // refused.
  const refuseSecond = async (records: unknown[]) => batches.push(records.length) !== 2;
  // The second flush waits for the first.
  const flushes = [outbox.flush(refuseSecond, 'a1'), outbox.flush(refuseSecond, 'a1')];
  // Of 250 records the first flush gets 101 accepted before the refusal; the second takes the
  // remaining 149 as 101 and 48. `a0` was not asked for and stays.
  expect(await Promise.all(flushes)).toEqual([101, 149]);
  expect(batches).toEqual([101, 101, 101, 48]);
  expect(placesOf(outbox.getPending())).toEqual(['a0/0']);
});

test('a closed outbox sends no further batch and refuses everything', async () => {
  const outbox = await open();
  // One more than a batch holds, so a flush that was not stopped would have a second batch to
  // send.
  for (let sequence = 0; sequence < 102; sequence += 1) outbox.enqueue(record(sequence));
  // The failure reaches this caller alone; the queue swallows it, and the next flush still runs.
  const failing = outbox.flush(() => Promise.reject(new Error('offline')));
  const asked = Promise.withResolvers<void>();
  const answer = Promise.withResolvers<boolean>();
  const closing = outbox.flush(() => {
    asked.resolve();
    return answer.promise;
  });
  // Queued before the close but started after it, so it must return 0 without calling `send`.
  const late = outbox.flush(() => Promise.reject(new Error('Sent after the end')));
  await expect(failing).rejects.toThrow('offline');
  await asked.promise;
  outbox.close();
  // The server accepts after the close. The flush sees that the generation has changed and stops
  // before `markSent`, so it counts 0 and all 102 records are still pending when the file is
  // opened again.
  answer.resolve(true);
  expect(await Promise.all([closing, late])).toEqual([0, 0]);
  expect(() => outbox.enqueue(record(200))).toThrow(unavailable);
  expect(() => outbox.getPending()).toThrow(unavailable);
  expect((await open()).getPending()).toHaveLength(102);
});
