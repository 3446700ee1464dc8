/*
 * Runs the summary reader against real SQLite outbox files in a temporary folder that is new for
 * each test. Events go in through the outbox class, while screenshots and damage are mostly
 * written with plain SQL on a second connection. `read` then asks as one account, and the tests
 * compare the whole-account counts, the counts of one run and the reasons. The rest check that
 * damage or a changed account yields a reply without any counts.
 */
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { emptyOutboxCounts } from '../../../../shared/contracts/mobile-runs/outbox-status.ts';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import { outboxFileName } from '../outbox/outbox-file-name.ts';
import { type NewOutboxRecord, SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { OutboxActivity } from './outbox-activity.ts';
import { readLocalOutboxSummary } from './read-local-outbox-summary.ts';

const mina = { serverUrl: 'https://tests.example', userId: 'mina' };
/**
 * The same name that `openOutbox` derives for its default owner, so `change` and the activity
 * calls reach that very file.
 */
const fileName = outboxFileName({ ...mina, agentId: 'laptop' }, 'android', 'phone-1');
const unavailable = { status: 'unavailable', scope: mina };

let directory: string;
let activity: OutboxActivity;
beforeEach(() => {
  const temporary = openTemporaryFolder();
  // Only the path is put together here; the tests that need the folder make it themselves or by
  // opening an outbox.
  directory = join(temporary.folder.path, 'mobile-outbox');
  activity = new OutboxActivity();
  // Vitest runs a function returned from `beforeEach` as the clean-up after the test.
  return () => temporary[Symbol.dispose]();
});

/**
 * The signed-in identity is given apart from the account in the query, so a test can let the two
 * differ, even in the middle of a read.
 */
const read = (selection: { projectId: string; runId: string } | null = null, identity = () => mina) =>
  readLocalOutboxSummary({ directory, identity, activity }, { ...mina, selection });

async function openOutbox(owner = mina) {
  const identity = { ...owner, agentId: 'laptop' };
  // The name depends on the owner, so another user's outbox becomes a second file in the same
  // folder.
  const path = join(directory, outboxFileName(identity, 'android', 'phone-1'));
  const outbox = await SqliteResultOutbox.open(path, identity);
  onTestFinished(() => outbox.close());
  return outbox;
}

function event(attemptId: string, sequence: number, more: Partial<NewOutboxRecord> = {}): NewOutboxRecord {
  // Attempt `live` with sequence 0 gives `evt_live_0`, the id by which a test later marks it as
  // sent.
  const id = `evt_${attemptId}_${sequence}`;
  const step = { eventId: id, attemptId, stepId: `${sequence}`, sequence, action: 'tap', timestamp: 1 };
  return {
    id,
    attemptId,
    sequence,
    event: { ...step, verdict: 'PASSED', durationMs: 1 },
    fencingToken: 3,
    projectId: 'prj',
    ...more,
  };
}
const final = { isFinal: true, finalVerdict: 'PASSED', sessionCleanupConfirmed: true };

/** Damages the file behind the outbox's back. */
function change(sql: string): void {
  const file = new DatabaseSync(join(directory, fileName));
  file.exec(sql);
  file.close();
}

test('counts what waits, of the account and of one run, while the worker goes on', async () => {
  // No outbox has been opened yet, and that counts as nothing waiting, not as a failure.
  expect(await read()).toMatchObject({ status: 'ready', account: emptyOutboxCounts(), run: null });

  const outbox = await openOutbox();
  const others = await openOutbox({ ...mina, userId: 'emma' });
  // Must show up in none of the counts below, though its file lies in the folder that is read.
  others.enqueue(event('hers', 0));
  for (const [attemptId, runId] of [
    ['done', 'run_1'],
    ['live', 'run_2'],
  ] as const) {
    outbox.beginExecution({ attemptId, runId, projectId: 'prj', fencingToken: 3 });
    outbox.enqueue(event(attemptId, 0));
    outbox.enqueue(event(attemptId, 1));
  }
  // Makes three events for `run_1` beside the two of `run_2`: 5 for the account and 3 for the
  // selected run.
  outbox.enqueue(event('done', 2, final));
  activity.execution(mina, fileName, 'live', true);
  // Only `live` is in transfer. It has two events, so `retryingEvents` is 2 although the number
  // given here is 5, and the selected run has none.
  activity.transfer(mina, fileName, 'live', 5);

  const oldestPendingAt = expect.any(String);
  const counts = { ...emptyOutboxCounts(), oldestPendingAt };
  expect(await read({ projectId: 'prj', runId: 'run_1' })).toMatchObject({
    account: { ...counts, pendingEvents: 5, retryingEvents: 2 },
    run: { ...counts, pendingEvents: 3 },
    reasons: [],
  });

  activity.execution(mina, fileName, 'live', false);
  activity.transfer(mina, fileName, 'live', 0);
  // One event leaves and one of an attempt that was never begun arrives, so 5 - 1 + 1 is 5 again.
  // The reasons change all the same.
  outbox.markSent(['evt_live_0']);
  outbox.enqueue(event('unknown', 0));
  expect(await read()).toMatchObject({
    account: { ...counts, pendingEvents: 5, quarantinedEvents: 0 },
    reasons: ['SESSION_CLEANUP_REQUIRED', 'LOCAL_DATA_REVIEW_REQUIRED'],
  });
});

test.each([
  ['another place', "record = json_set(record, '$.sequence', 7)"],
  ['a verdict that cannot be', "record = json_set(record, '$.finalVerdict', 'ERROR')"],
  ['no number of its attempt', "record = json_remove(record, '$.fencingToken')"],
])('sets events aside when one tells %s', async (_, damage) => {
  const outbox = await openOutbox();
  outbox.beginExecution({ attemptId: 'a', runId: 'run', projectId: 'prj', fencingToken: 3 });
  outbox.enqueue(event('a', 0));
  outbox.enqueue(event('a', 1, final));
  activity.transfer(mina, fileName, 'a', 2);
  // Changes only the JSON of the second event; its `sequence` column still says 1. Both events are
  // expected in quarantine, so one bad record sets its whole attempt aside, and the transfer noted
  // above no longer counts as retrying.
  change(`UPDATE outbox_events SET ${damage} WHERE sequence = 1`);
  expect(await read()).toMatchObject({
    account: { pendingEvents: 2, quarantinedEvents: 2, retryingEvents: 0 },
    reasons: ['LOCAL_DATA_REVIEW_REQUIRED'],
  });
});

test('counts screenshots by what becomes of them', async () => {
  await openOutbox();
  // Each row has a lease token, so only `blocked` and the end of the lease tell the three apart.
  // The creation time of 1000 ms gives the expected `oldestPendingAt`, one second after the epoch.
  const added = (id: string, blocked: number, leaseUntil: number) =>
    `('${id}', '${id}', 'a', 'run', 'prj', 3, 9, '{}', 'x', 1000, ${blocked}, ${leaseUntil}, 'token')`;
  // `lost` has a lease that ended long ago, `given_up` is blocked, and `sent` is leased for ten
  // more minutes. All three are pending, but only the last is retrying.
  change(`INSERT INTO outbox_artifacts (capture_id, reservation_id, attempt_id, run_id, project_id, fencing_token,
    file_size_bytes, request_json, ciphertext, created_at, blocked, lease_until, lease_token)
    VALUES ${added('lost', 0, 5)}, ${added('given_up', 1, 0)}, ${added('sent', 0, Date.now() + 600_000)}`);
  expect(await read()).toMatchObject({
    account: {
      pendingArtifacts: 3,
      quarantinedArtifacts: 1,
      retryingArtifacts: 1,
      oldestPendingAt: '1970-01-01T00:00:01.000Z',
    },
    reasons: ['ARTIFACT_REVIEW_REQUIRED'],
  });
});

test.each([
  ['an older version', () => change('PRAGMA user_version = 1')],
  ['a record that cannot be read', () => change("UPDATE outbox_events SET record = '{'")],
  [
    "another user's record",
    () => change("UPDATE outbox_events SET record = json_set(record, '$.userId', 'emma')"),
  ],
  ['a foreign file', () => writeFileSync(join(directory, 'notes.sqlite'), '')],
  ['a link beside the file', () => symlinkSync('/dev/null', join(directory, `${'a'.repeat(64)}.sqlite`))],
  [
    'too many files',
    () => {
      // With the outbox opened by the test this makes 129 files, one above the limit. The names
      // are padded to 64 digits to look like outbox names, so it is their number that is refused.
      for (let name = 0; name < 128; name += 1)
        writeFileSync(join(directory, `${`${name}`.padStart(64, '0')}.sqlite`), '');
    },
  ],
])('answers no part of the truth where it meets %s', async (_, damage) => {
  const outbox = await openOutbox();
  outbox.enqueue(event('a', 0));
  damage();
  // `toEqual` allows no further fields, so counts or reasons beside the status would fail the
  // test.
  expect(await read()).toEqual(unavailable);
});

test('tells nothing to whoever is not signed in any more', async () => {
  mkdirSync(directory, { recursive: true });
  // The first call names the account of the query and later calls another one, so the check before
  // the count passes and the one after it fails.
  let isFirst = true;
  const leaving = () => {
    const identity = isFirst ? mina : { ...mina, userId: 'emma' };
    isFirst = false;
    return identity;
  };
  expect(await read(null, leaving)).toEqual({ status: 'session_changed' });
  expect(await read(null, () => ({ ...mina, serverUrl: 'https://other.example' }))).toEqual({
    status: 'session_changed',
  });
});
