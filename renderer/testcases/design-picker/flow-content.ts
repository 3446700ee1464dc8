/*
 * Converts design records into the edges and positions that React Flow expects. Both functions
 * depend only on their arguments and leave them unchanged.
 */
import { type Edge, MarkerType, type XYPosition } from '@xyflow/react';
import {
  CANVAS_EDGE_TYPES,
  type DesignConnection,
  normalizeConnectionHandles,
} from '../../core/data/designs/design-connection-records.ts';
import { designNodeSize, PLACEMENT_GAP } from '../../core/data/designs/design-node.ts';
import type { Design } from '../../core/data/designs/design-records.ts';

/** The lines between designs that are both shown. */
export function toEdges(connections: readonly DesignConnection[], designs: readonly Design[]): Edge[] {
  // A connection with an end outside these designs is dropped, as React Flow has no node to attach
  // it to.
  const shown = new Set(designs.map(({ id }) => id));
  return connections
    .filter(({ sourceDesignId, targetDesignId }) => shown.has(sourceDesignId) && shown.has(targetDesignId))
    .map(normalizeConnectionHandles)
    .map((connection) => ({
      id: connection.id,
      source: connection.sourceDesignId,
      target: connection.targetDesignId,
      sourceHandle: connection.sourceHandle,
      targetHandle: connection.targetHandle,
      type: CANVAS_EDGE_TYPES[connection.lineType],
      animated: connection.origin === 'AI',
      style: { stroke: connection.color, strokeWidth: 2 },
      markerEnd: { type: MarkerType.ArrowClosed, color: connection.color, width: 20, height: 20 },
    }));
}

/** Where each design lies. Those without a place stand in a row, right of the lowest one that has some. */
export function toPositions(designs: readonly Design[]): Map<string, XYPosition> {
  const positions = new Map<string, XYPosition>();
  // The lowest has the greatest y, as y grows downwards. Among equals the one further right wins:
  // of (0, 500) and (300, 500) it is the second.
  let lowest: (XYPosition & { width: number }) | undefined;
  for (const design of designs) {
    const { id, canvasX: x, canvasY: y } = design;
    // One missing coordinate is enough to count as having no place.
    if (x === null || y === null) continue;
    positions.set(id, { x, y });
    if (!lowest || y > lowest.y || (y === lowest.y && x > lowest.x)) {
      lowest = { x, y, width: designNodeSize(design).width };
    }
  }
  // If the lowest lies at x 300 and is 200 wide, the row starts at 500 plus the gap. If no design
  // has a place, it starts at the origin.
  let x = lowest ? lowest.x + lowest.width + PLACEMENT_GAP : 0;
  // Sorted by creation and then by id, so that the row doesn't depend on the order in which the
  // designs arrive.
  const inOrder = designs.toSorted((a, b) => compare(a.createdAt, b.createdAt) || compare(a.id, b.id));
  for (const design of inOrder) {
    if (positions.has(design.id)) continue;
    positions.set(design.id, { x, y: lowest?.y ?? 0 });
    // Moves on by this design's own width, so that neighbours of different widths don't overlap.
    x += designNodeSize(design).width + PLACEMENT_GAP;
  }
  return positions;
}

/**
 * Gives 0 for equal strings, which lets the sorting above fall through to the id.
 */
const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));
