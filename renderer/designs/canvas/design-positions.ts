import type { XYPosition } from '@xyflow/react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { placeUnpositionedDesigns } from './place-designs.ts';

/** Further away nobody places a design, and one that lay there would take all others out of sight. */
const farthest = 10_000_000;

/** The places that designs without one of their own got, so that they stay there whatever else is shown. */
const given = new Map<string, XYPosition>();

/** Where the designs of a project lie. One that was never placed gets a free place, so hidden ones count too. */
export function toDesignPositions(designs: readonly Design[]): Map<string, XYPosition> {
  const places = new Map<string, XYPosition>();
  for (const { id, canvasX: x, canvasY: y } of designs) {
    const isPlaced = x !== null && y !== null && Math.abs(x) <= farthest && Math.abs(y) <= farthest;
    const place = isPlaced ? { x, y } : given.get(id);
    if (place) places.set(id, place);
  }
  if (places.size === designs.length) return places;
  for (const [id, place] of placeUnpositionedDesigns(designs, places)) {
    given.set(id, place);
    places.set(id, place);
  }
  return places;
}
