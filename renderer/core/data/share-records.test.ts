import { expect, test } from 'vitest';
import { shareRecords } from './share-records.ts';

type Snapshot = { version: string; testCases: { id: string; title: string }[] };

const snapshot = (version: string, ...titles: string[]): Snapshot => ({
  version,
  testCases: titles.map((title) => ({ id: title.toLowerCase(), title })),
});

/** The same snapshot as another reading brings it: equal, but in new objects. */
const read = (value: Snapshot): Snapshot => JSON.parse(JSON.stringify(value));

test('records that a new reading left unchanged keep their object, wherever they stand now', () => {
  const before = snapshot('1', 'A', 'B', 'C', 'D');
  expect(shareRecords(before, read(before))).toBe(before);

  const after = snapshot('2', 'New', 'A', 'D', 'C');
  after.testCases.push({ id: 'b', title: 'Renamed' });
  const shared = shareRecords(before, read(after)) as Snapshot;
  expect(shared).toEqual(after);
  const [a, , c, d] = before.testCases;
  expect(shared.testCases.slice(1, 4).every((record, index) => record === [a, d, c][index])).toBe(true);
});
