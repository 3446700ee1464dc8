import { statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { openTemporaryFolder } from '../../../host/storage/temporary-folder.fixture.ts';
import { OUTBOX_FILE_NAME, outboxFileName } from './outbox-file-name.ts';
import { OutboxMemory } from './outbox-memory.ts';
import { SqliteResultOutbox } from './sqlite-result-outbox.ts';

const mina = { serverUrl: 'https://tests.example', userId: 'mina', agentId: 'laptop' };
const unavailable = 'OUTBOX_STORAGE_UNAVAILABLE';

let path: string;
let memory: OutboxMemory;

beforeEach(() => {
  const temporary = openTemporaryFolder();
  path = join(temporary.folder.path, 'mobile-outbox', outboxFileName(mina, 'android', 'phone-1'));
  memory = new OutboxMemory();
  return () => temporary[Symbol.dispose]();
});

async function open(identity = mina, options = { memory }) {
  const outbox = await SqliteResultOutbox.open(path, identity, options);
  onTestFinished(() => outbox.close());
  return outbox;
}

/** Looks at a file, or changes it, behind the outbox's back. */
function inFile<Result>(work: (database: DatabaseSync) => Result): Result {
  const database = new DatabaseSync(path);
  try {
    return work(database);
  } finally {
    database.close();
  }
}

test('keeps its file from everybody else, and opens it for its owner alone', async () => {
  (await open()).close();
  expect(basename(path)).toMatch(OUTBOX_FILE_NAME);
  expect(statSync(dirname(path)).mode & 0o777).toBe(0o700);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(inFile((file) => file.prepare('PRAGMA user_version').get())).toEqual({ user_version: 3 });

  for (const other of [{ agentId: 'desk' }, { userId: 'emma' }, { serverUrl: 'https://other.example' }]) {
    await expect(open({ ...mina, ...other })).rejects.toThrow(unavailable);
  }
  (await open({ ...mina, serverUrl: 'https://tests.example:443/' })).close();
});

test.each([
  { serverUrl: 'http://tests.example' },
  { serverUrl: 'https://me@tests.example' },
  { serverUrl: 'https://tests.example/api' },
  { serverUrl: 'no address' },
  { userId: '' },
])('makes no file for %j', async (part) => {
  await expect(open({ ...mina, ...part })).rejects.toThrow('OUTBOX_IDENTITY_INVALID');
  expect(() => statSync(path)).toThrow();
});
