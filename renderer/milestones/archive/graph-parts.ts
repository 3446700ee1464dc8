/*
 * Cuts a large graph into squares and picks what has to be drawn for some of them. Both steps name
 * squares by the same column and row, so a key from partsOf can be looked up by drawnIn.
 */
import type { FlowGraphConnection, FlowGraphLayout } from './layout-archived-flow-graph.ts';

const size = 2000;
const indexOf = (distance: number) => Math.floor(distance / size);

/** A square of a graph; `key` names it. */
export type GraphPart = { key: string; left: number; top: number; width: number; height: number };

const keyOf = (column: number, row: number) => `${column},${row}`;

/**
 * A graph of 4500 by 2100 gives columns 2000, 2000 and 500 wide and rows 2000 and 100 high, keyed
 * "0,0" to "2,1".
 */
export function partsOf({ width, height }: Pick<FlowGraphLayout, 'width' | 'height'>): GraphPart[] {
  const parts: GraphPart[] = [];
  for (let left = 0; left < width; left += size)
    for (let top = 0; top < height; top += size)
      parts.push({
        key: keyOf(indexOf(left), indexOf(top)),
        left,
        top,
        width: Math.min(size, width - left),
        height: Math.min(size, height - top),
      });
  return parts;
}

/** The designs that begin in the given parts and the lines that may cross them, with the designs at their ends. */
export function drawnIn(
  parts: ReadonlySet<string>,
  layout: FlowGraphLayout,
  connections: readonly FlowGraphConnection[],
) {
  if (parts.size === 0) return undefined;
  const crosses = (one: { x: number; y: number }, other = one) => {
    // Sorted, as a line may lead back or upwards and the loops only count up.
    const [left, right] = [one.x, other.x].sort((a, b) => a - b).map(indexOf) as [number, number];
    const [top, bottom] = [one.y, other.y].sort((a, b) => a - b).map(indexOf) as [number, number];
    for (let column = left; column <= right; column += 1)
      for (let row = top; row <= bottom; row += 1) if (parts.has(keyOf(column, row))) return true;
    return false;
  };
  const lines = connections.filter(({ sourceDesignSnapshotId, targetDesignSnapshotId }) => {
    const source = layout.byId.get(sourceDesignSnapshotId);
    const target = layout.byId.get(targetDesignSnapshotId);
    return source && target && crosses(source, target);
  });
  // A line needs both its designs, even one that begins in a square not asked for.
  const ends = new Set(lines.flatMap((line) => [line.sourceDesignSnapshotId, line.targetDesignSnapshotId]));
  const designs = layout.designs.filter((design) => ends.has(design.id) || crosses(design));
  return { layout: { ...layout, designs }, connections: lines };
}
