import type { XYPosition } from '@xyflow/react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { areClose, boxOf, placeUnpositionedDesigns } from './place-designs.ts';

/** Further away nobody places a design, and one that lay there would take all others out of sight. */
const farthest = 10_000_000;

/** The places that designs without one of their own got, so that they stay there whatever else is shown. */
const given = new Map<string, XYPosition>();

/** Designs that a canvas of this window has shown. */
const known = new Set<string>();

/**
 * Where the designs of a project lie. One that was never placed gets a free place, so hidden ones count too. It keeps
 * that until a new design comes to lie there, which nobody could have kept clear of it.
 */
export function toDesignPositions(designs: readonly Design[]): Map<string, XYPosition> {
  const places = new Map<string, XYPosition>();
  const newcomers: ReturnType<typeof boxOf>[] = [];
  for (const design of designs) {
    const { id, canvasX: x, canvasY: y } = design;
    if (x === null || y === null || Math.abs(x) > farthest || Math.abs(y) > farthest) continue;
    places.set(id, { x, y });
    if (!known.has(id)) newcomers.push(boxOf(design, { x, y }));
  }
  for (const design of designs) {
    known.add(design.id);
    const place = given.get(design.id);
    if (!place || places.has(design.id)) continue;
    const box = boxOf(design, place);
    if (!newcomers.some((newcomer) => areClose(newcomer, box))) places.set(design.id, place);
  }
  if (places.size === designs.length) return places;
  for (const [id, place] of placeUnpositionedDesigns(designs, places)) {
    given.set(id, place);
    places.set(id, place);
  }
  return places;
}
