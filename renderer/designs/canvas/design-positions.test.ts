import { expect, test } from 'vitest';
import type { Design } from '../../core/data/designs/design-records.ts';
import { toDesignPositions } from './design-positions.ts';

const design = (id: string, canvasX: number | null = null, canvasY = canvasX) =>
  ({ id, createdAt: id, canvasX, canvasY, nodeSize: null }) as Design;

test('a design without a place of its own makes room for new ones, and for no others', () => {
  const known = [design('placed', 0), design('loose'), design('next')];
  const places = toDesignPositions(known);
  const { x = 0, y = 0 } = places.get('loose') ?? {};
  expect(toDesignPositions([design('elsewhere', 9000), ...known])).toEqual(
    places.set('elsewhere', { x: 9000, y: 9000 }),
  );

  const explored = design('explored', x - 5, y);
  const moved = toDesignPositions([explored, ...known]);
  expect(moved.get('loose')?.x).toBeGreaterThan(x + 300);
  expect(moved.get('next')).toEqual(places.get('next'));
  expect(toDesignPositions([explored, ...known])).toEqual(moved);

  // Somebody who drags a known one there has seen what it hides.
  const { x: nextX = 0, y: nextY = 0 } = moved.get('next') ?? {};
  const dragged = toDesignPositions([explored, design('placed', nextX, nextY), ...known.slice(1)]);
  expect(dragged.get('next')).toEqual({ x: nextX, y: nextY });
});
