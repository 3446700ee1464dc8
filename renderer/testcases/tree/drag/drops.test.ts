import { expect, test } from 'vitest';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { treeRecords } from '../tree.fixture.ts';
import { flattenTree } from '../tree-rows.ts';
import { buildVisibleTree, groupRecords } from '../visible-tree.ts';
import { findSectionDrop, toSectionReorder } from './section-drop.ts';
import { findTestCaseDrop, toTestCaseReorder } from './test-case-drop.ts';

const { sections, testCases } = treeRecords(
  { a: null, b: null, empty: null },
  { a1: 'a', a2: 'a', a3: 'a', a4: 'a', b1: 'b', b2: 'b', free1: null, free2: null },
);
const records = groupRecords(sections, testCases);
const rows = flattenTree(buildVisibleTree(records, ''), { isCollapsed: () => false, hasAddRows: true });
const height = 36;
const layout = {
  indexAt: (offset: number) => Math.floor(offset / height),
  startOf: (index: number) => index * height,
  endOf: (index: number) => (index + 1) * height,
};
const middleOf = (key: string) => (rows.findIndex((row) => row.key === key) + 0.5) * height;

type Where = { over: string; below?: number; isBesideRows?: boolean; isByKeyboard?: boolean };

/** Holds a test case with its middle at the middle of a row, or some pixels below, and drops it. */
function drop(id: string, { over, below = 0, isBesideRows = false, isByKeyboard }: Where) {
  const testCase = testCases.find((candidate) => candidate.id === id) as TestCase;
  const middle = (over === 'the end' ? (rows.length + 1) * height : middleOf(over)) + below;
  const pointer = isByKeyboard ? undefined : { height: middle, isBesideRows };
  const card = { top: middle - height / 2, bottom: middle + height / 2 };
  const found = findTestCaseDrop({ rows, layout, records }, { testCase, ...card, pointer });
  if (!found) return undefined;
  const { beforeId, afterId, targetSectionId } = toTestCaseReorder(records, testCase, found) ?? {};
  const place = `${beforeId ?? '|'} ${id} ${afterId ?? '|'}`;
  return targetSectionId === undefined ? place : `${place} in ${targetSectionId}`;
}

test.each<[string, Where, string | undefined]>([
  // Within its section: after the row when dragged downwards, before it when dragged upwards.
  ['a1', { over: 'a3' }, 'a3 a1 a4'],
  ['a4', { over: 'a2', below: 9 }, 'a1 a4 a2'],
  ['a2', { over: 'a2' }, undefined],
  // Into another: on either side of the row, first on its header, last on the buttons at its end.
  ['a1', { over: 'b1', below: -3 }, '| a1 b1 in b'],
  ['a1', { over: 'b1', below: 3 }, 'b1 a1 b2 in b'],
  ['a1', { over: 'b' }, '| a1 b1 in b'],
  ['a3', { over: 'a' }, '| a3 a1 in a'],
  ['a1', { over: 'add:b' }, 'b2 a1 | in b'],
  ['a1', { over: 'add:empty' }, '| a1 | in empty'],
  ['a1', { over: 'add:a' }, 'a4 a1 |'],
  // Out of any: below the rows or beside them, at the height where it is held.
  ['a1', { over: 'the end' }, 'free2 a1 | in null'],
  ['a1', { over: 'b1', isBesideRows: true }, '| a1 free1 in null'],
  ['a1', { over: 'free2', isBesideRows: true, below: -1 }, 'free1 a1 free2 in null'],
  ['free1', { over: 'free2' }, 'free2 free1 |'],
  // A keyboard stops at each row once, and reaches every place from either direction.
  ['a1', { over: 'b2', isByKeyboard: true }, 'b2 a1 | in b'],
])('test case %s dropped at %o stands %s', (id, where, expected) => {
  expect(drop(id, where)).toBe(expected);
});

test('a section takes the place of the nearest sibling, whatever it is held over', () => {
  const section = sections[0] as TestCaseSection;
  const dropAt = (key: string) => {
    const found = findSectionDrop(rows, layout, section, middleOf(key));
    return found && toSectionReorder(records, section, found);
  };
  expect(dropAt('a2')).toBeUndefined();
  expect(dropAt('b1')).toEqual({ movedId: 'a', beforeId: 'b', afterId: 'empty' });
  expect(dropAt('free2')).toEqual({ movedId: 'a', beforeId: 'empty', afterId: null });
});
