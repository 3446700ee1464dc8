/*
 * Checks grouping, filtering and ordering of the tree by drawing it as a short string, with
 * sections first and their test cases after them inside the brackets. One set of records serves
 * all tests.
 */
import { expect, test } from 'vitest';
import { buildSidebarTree } from '../sidebar/sidebar-tree.ts';
import { treeRecords } from './tree.fixture.ts';
import { inTreeOrder } from './tree-rows.ts';
import { buildVisibleTree, groupRecords, type SectionBranch, type VisibleTree } from './visible-tree.ts';

/**
 * Written as child to parent: "lost" names a parent that does not exist, and x and y are each
 * other's parent. Neither can be reached from the top level, so they test the pass over what is
 * left.
 */
const { sections, testCases } = treeRecords(
  { a: null, b: 'a', c: null, lost: 'gone', x: 'y', y: 'x' },
  { t1: 'b', t2: 'a', t3: 'c', t4: null, t5: 'lost', t6: 'y' },
);
const records = groupRecords(sections, testCases);

/** As in "a(b(t1) t2) t4". */
function draw({ roots, ungrouped }: VisibleTree): string {
  const drawBranch = ({ section, children, testCases }: SectionBranch): string =>
    `${section.id}(${[...children.map(drawBranch), ...testCases.map(({ id }) => id)].join(' ')})`;
  return [...roots.map(drawBranch), ...ungrouped.map(({ id }) => id)].join(' ');
}

test.each([
  [
    'everything, with sections that no parent leads to',
    '',
    undefined,
    'a(b(t1) t2) c(t3) lost(t5) x(y(t6)) t4',
  ],
  ['a search by code, with the sections around what it finds', 'tc000001', undefined, 'a(b(t1))'],
  ['a search by the title of a section, without what does not match in it', 'section b', undefined, 'a(b())'],
  ['what has no section', '', 'none' as const, 't4'],
  ['one section', '', sections[0], 'a(b(t1) t2)'],
])('shows %s', (_what, term, place, expected) => {
  expect(draw(buildVisibleTree(records, term, place))).toBe(expected);
});

// Reversed input shows that the order comes from the tree: t1 precedes t2, as section b stands
// before the test cases of a.
test('test cases are listed elsewhere as they stand in the tree', () => {
  const listed = inTreeOrder(sections, testCases.toReversed());
  expect(listed.map(({ id }) => id).join(' ')).toBe('t1 t2 t3 t5 t6 t4');
});

test('the navigation has the order of the tree, without what no top-level section leads to', () => {
  expect(draw(buildSidebarTree(sections, testCases.toReversed()))).toBe('a(b(t1) t2) c(t3) t4');
});
