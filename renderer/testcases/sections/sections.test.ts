import { expect, test } from 'vitest';
import { reorderNeighbours } from './reorder-neighbours.ts';
import { encodeSectionColor, readSectionColor } from './section-colors.ts';
import { countTestCasesPerSection } from './section-counts.ts';

const color = '#FA5252';
const wrapped = (description: string) => JSON.stringify({ description, color });

test.each([
  [null, '#7950F2', color],
  [' #abc ', '#abc', color],
  ['#12b88', '#7950F2', wrapped('#12b88')],
  ['  For the night shift\n', '#7950F2', wrapped('  For the night shift\n')],
  ['{"description":"x","color":" #fab005 "}', '#fab005', '{"description":"x","color":"#FA5252"}'],
  ['{"owner":7}', '#7950F2', '{"owner":7,"color":"#FA5252"}'],
  ['["#fab005"]', '#7950F2', wrapped('["#fab005"]')],
])(
  'the description %j shows %s and keeps its own text when it is recoloured',
  (description, shown, recoloured) => {
    expect(readSectionColor({ description })).toBe(shown);
    expect(encodeSectionColor(description, color)).toBe(recoloured);
  },
);

test('a section counts what lies below it, also where stored parents form a cycle', () => {
  const parents = { a: null, b: 'a', c: 'b', x: 'y', y: 'x' };
  const sections = Object.entries(parents).map(([id, parentSectionId]) => ({ id, parentSectionId }));
  const testCases = ['c', 'a', 'x', 'gone', null].map((testCaseSectionId) => ({ testCaseSectionId }));
  expect(Object.fromEntries(countTestCasesPerSection(sections, testCases))).toEqual({
    ...{ a: 2, b: 1, c: 1 },
    ...{ x: 1, y: 1 },
    gone: 1,
  });
});

test('a new place is named by its neighbours', () => {
  expect(reorderNeighbours(['a', 'b', 'c'], 'b')).toEqual({ movedId: 'b', beforeId: 'a', afterId: 'c' });
  expect(reorderNeighbours(['a', 'b'], 'a')).toEqual({ movedId: 'a', beforeId: null, afterId: 'b' });
  expect(reorderNeighbours(['a'], 'b')).toBeUndefined();
});
