import type { XYPosition } from '@xyflow/react';
import { designNodeSize, PLACEMENT_GAP } from '../../core/data/designs/design-node-size.ts';
import type { Design } from '../../core/data/designs/design-records.ts';

/** Puts designs without a place in one row, right of the lowest one that has some. */
export function placeUnpositionedDesigns(
  designs: readonly Design[],
  positions: ReadonlyMap<string, XYPosition>,
): Map<string, XYPosition> {
  let anchor: (XYPosition & { width: number }) | undefined;
  for (const design of designs) {
    const position = positions.get(design.id);
    if (!position) continue;
    const { x, y } = position;
    if (!anchor || y > anchor.y || (y === anchor.y && x > anchor.x)) {
      anchor = { x, y, width: designNodeSize(design).width };
    }
  }
  const placed = new Map<string, XYPosition>();
  let x = anchor ? anchor.x + anchor.width + PLACEMENT_GAP : 0;
  const missing = designs
    .filter(({ id }) => !positions.has(id))
    .sort((a, b) => compare(a.createdAt, b.createdAt) || compare(a.id, b.id));
  for (const design of missing) {
    placed.set(design.id, { x, y: anchor?.y ?? 0 });
    x += designNodeSize(design).width + PLACEMENT_GAP;
  }
  return placed;
}

const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));
