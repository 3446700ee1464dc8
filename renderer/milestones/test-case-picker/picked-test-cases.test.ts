/*
 * Checks that wishes are worked out against the records of the moment, so the same picks can be
 * compared again after a partial save.
 */
import { expect, test } from 'vitest';
import { comparePicks, type Picks, togglePick } from './picked-test-cases.ts';

const recordsOf = (...testCaseIds: string[]) =>
  testCaseIds.map((testCaseId) => ({ id: `record ${testCaseId}`, testCaseId }));

test('picks are compared with what the runner holds now, not with what it held at first', () => {
  // The flag is the state before the click: "b" was ticked, so its wish is false. The second click
  // on "a" deletes its wish.
  let picks: Picks = new Map();
  for (const [id, isSelected] of [
    ['b', true],
    ['x', false],
    ['y', false],
    ['a', true],
    ['a', false],
  ] as const)
    picks = togglePick(picks, id, isSelected);

  const { selectedIds, added, removed } = comparePicks(recordsOf('a', 'b', 'c'), picks);
  expect({ selectedIds, added, removed: removed.map(({ id }) => id) }).toEqual({
    selectedIds: ['a', 'c', 'x', 'y'],
    added: ['x', 'y'],
    removed: ['record b'],
  });

  // A colleague has added "d", and the save broke off after "b" had gone and "x" had come.
  const rest = comparePicks(recordsOf('a', 'c', 'd', 'x'), picks);
  // "b" and "x" need nothing more, and "d" stays although nobody here picked it.
  expect(rest).toEqual({ selectedIds: ['a', 'c', 'd', 'x', 'y'], added: ['y'], removed: [] });
});
