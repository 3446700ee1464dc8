/*
 * Checks the layout by writing the place of each design and the total size as one string.
 */
import { expect, test } from 'vitest';
import { layoutArchivedFlowGraph } from './layout-archived-flow-graph.ts';

/** Places designs named by single letters, "AB" being a line from A to B. */
function place(ids: string, lines: string, size = { width: 120, height: 56 }) {
  // The order falls as the letters go on, so within a column B stands above A.
  const designs = [...ids].map((id, index) => ({ id, displayOrder: -index }));
  const connections = lines
    .split(' ')
    .filter(Boolean)
    .map((line) => ({
      id: line,
      sourceDesignSnapshotId: line[0] ?? '',
      targetDesignSnapshotId: line[1] ?? '',
    }));
  const layout = layoutArchivedFlowGraph(designs, connections, size.width, size.height);
  const places = ids.split('').map((id) => `${id} ${layout.byId.get(id)?.x},${layout.byId.get(id)?.y}`);
  return [...places, `${layout.width}x${layout.height}`].join(' | ');
}

// A column is 120 + 32 = 152 wide and a row 56 + 24 = 80 high. D stands at 456, three columns in,
// because the way over A, B and C outweighs the single line from E. Designs caught in a cycle
// start one column after the last placed one, hence A at 152.
test.each([
  ['a chain', 'ABC', 'AB BC', 'A 0,0 | B 152,0 | C 304,0 | 424x56'],
  [
    'the longest way counts',
    'ABCDE',
    'AB BC CD ED',
    'A 0,80 | B 152,0 | C 304,0 | D 456,0 | E 0,0 | 576x136',
  ],
  ['a cycle that something leads to', 'ABC', 'AB BC CB', 'A 0,0 | B 152,0 | C 304,0 | 424x56'],
  ['a cycle alone, and a line to itself', 'ABC', 'AB BA CC', 'A 152,0 | B 304,0 | C 456,0 | 576x56'],
  ['the order within a column', 'AB', '', 'A 0,80 | B 0,0 | 120x136'],
  ['a line to a design that is not there', 'AB', 'AX XB', 'A 0,80 | B 0,0 | 120x136'],
  ['one design', 'A', '', 'A 0,0 | 120x56'],
  ['no design', '', '', '120x56'],
])('the flow is laid out in columns: %s', (_name, ids, lines, places) => {
  expect(place(ids, lines)).toBe(places);
});
