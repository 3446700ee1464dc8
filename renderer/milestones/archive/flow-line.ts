import type { PlacedDesign } from './layout-archived-flow-graph.ts';

type Size = { width: number; height: number };

/** A curve from the right edge of one design to the left edge of another; one that leads back dips below them. */
export function flowLinePath(source: PlacedDesign, target: PlacedDesign, { width, height }: Size): string {
  const start = { x: source.x + width, y: source.y + height / 2 };
  const end = { x: target.x, y: target.y + height / 2 };
  const leadsOn = end.x > start.x;
  const bend = leadsOn ? Math.max(16, (end.x - start.x) / 2) : 24;
  const dip = leadsOn ? 0 : 40;
  return `M ${start.x} ${start.y} C ${start.x + bend} ${start.y + dip}, ${end.x - bend} ${end.y + dip}, ${end.x} ${end.y}`;
}
