import type { XYPosition } from '@xyflow/react';
import { designNodeSize, PLACEMENT_GAP } from '../../core/data/designs/design-node-size.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { imageAspect } from './image-aspects.ts';

/** A phone's screen, the tallest that most pictures turn out to be. */
const tallAspect = 9 / 20;

type Box = XYPosition & ReturnType<typeof designNodeSize>;

export const boxOf = (design: Design, place: XYPosition): Box => ({
  ...place,
  ...designNodeSize(design, imageAspect(design.imageUrl, tallAspect)),
});

/** Whether two boxes lie on one another or closer than designs in a row do. */
export const areClose = (a: Box, b: Box) =>
  a.x < b.x + b.width + PLACEMENT_GAP &&
  b.x < a.x + a.width + PLACEMENT_GAP &&
  a.y < b.y + b.height &&
  b.y < a.y + a.height;

/** Puts designs without a place in one row, right of the lowest one that has some, where nothing else lies. */
export function placeUnpositionedDesigns(
  designs: readonly Design[],
  positions: ReadonlyMap<string, XYPosition>,
): Map<string, XYPosition> {
  const taken: Box[] = [];
  let anchor: Box | undefined;
  for (const design of designs) {
    const position = positions.get(design.id);
    if (!position) continue;
    const box = boxOf(design, position);
    taken.push(box);
    if (!anchor || box.y > anchor.y || (box.y === anchor.y && box.x > anchor.x)) anchor = box;
  }
  const placed = new Map<string, XYPosition>();
  const y = anchor?.y ?? 0;
  let x = anchor ? anchor.x + anchor.width + PLACEMENT_GAP : 0;
  const missing = designs
    .filter(({ id }) => !positions.has(id))
    .sort((a, b) => compare(a.createdAt, b.createdAt) || compare(a.id, b.id));
  taken.sort((a, b) => a.x - b.x);
  for (const design of missing) {
    const { width } = designNodeSize(design);
    for (const other of taken)
      if (areClose(boxOf(design, { x, y }), other)) x = other.x + other.width + PLACEMENT_GAP;
    placed.set(design.id, { x, y });
    x += width + PLACEMENT_GAP;
  }
  return placed;
}

const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));
