import { expect, test } from 'vitest';
import type { Design } from '../../core/data/designs/design-records.ts';
import { placeUnpositionedDesigns } from './place-designs.ts';

const design = (id: string, createdAt: string, nodeSize: number | null = null) =>
  ({ id, createdAt, nodeSize }) as Design;

test('designs without a place stand in a row, in the order they were made', () => {
  const late = design('late', '2030-01-03');
  const early = design('early', '2030-01-02', 100);
  expect([...placeUnpositionedDesigns([late, early], new Map())]).toEqual([
    ['early', { x: 0, y: 0 }],
    ['late', { x: 330, y: 0 }],
  ]);

  const placed = [design('high', '1'), design('left', '1'), design('right', '1')];
  const positions = new Map([
    ['high', { x: 900, y: 0 }],
    ['left', { x: 0, y: 50 }],
    ['right', { x: 400, y: 50 }],
  ]);
  // The first place of the row would lie on the high one.
  expect([...placeUnpositionedDesigns([late, ...placed, early], positions)]).toEqual([
    ['early', { x: 1200, y: 50 }],
    ['late', { x: 1530, y: 50 }],
  ]);
});
