/*
 * Compares the outbox's way of storing a step's event with a plain SQLite insert in the same
 * folder. Both take turns, and the ratio of their shortest times is the figure, so the speed of
 * the disk largely cancels out.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { localAttempt, owner, record } from '../../main/devices/runs/outbox/outbox-records.fixture.ts';
import { SqliteResultOutbox } from '../../main/devices/runs/outbox/sqlite-result-outbox.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { compare, type Figure, timed } from './figure.ts';

/** Storing a step's event against a bare insert of as much text, each on the disk before the next begins. */
export async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const bare = new DatabaseSync(join(folder, 'bare.sqlite'));
  // `synchronous = FULL` makes each insert wait for the disk, without which the bare one would be
  // far too quick to compare with.
  bare.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE events (record TEXT)');
  const insert = bare.prepare('INSERT INTO events VALUES (?)');
  const outbox = await SqliteResultOutbox.open(join(folder, 'outbox.sqlite'), owner);
  outbox.beginExecution(localAttempt());

  let sequence = 0;
  // Only the outbox's turn moves the number on, so no sequence is stored there twice.
  const [kept, inserted] = await compare(
    3000,
    () => timed(async () => outbox.enqueue(record(sequence++))),
    () => timed(async () => insert.run(JSON.stringify(record(sequence)))),
  );
  // Both databases are closed first, as some systems do not remove files that are still open.
  outbox.close();
  bare.close();
  removeFolder(folder);
  return [
    { name: 'Durable step event against a bare insert', value: kept / inserted, limit: 1.5, unit: 'times' },
  ];
}
