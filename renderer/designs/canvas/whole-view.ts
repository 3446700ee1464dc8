import { getViewportForBounds, type Node, type ReactFlowInstance, type Viewport } from '@xyflow/react';

/** Leaves room for the title bars, which stand above their designs. */
export const fitViewOptions = {
  minZoom: 0.2,
  maxZoom: 1,
  padding: { top: '56px', x: '32px', bottom: '32px' },
} as const;

/**
 * Further out than a user zooms: far enough for this many designs in a single row, as those without a place stand, but
 * not for one that lies so far away that nothing could be seen any more.
 */
export const farthestZoomFor = (count: number) => Math.min(0.005, 0.5 / count);

type Flow = Pick<ReactFlowInstance, 'getNodesBounds'>;
export type CanvasSize = { width: number; height: number };

/** The view that shows all these nodes or, where they lie too far apart for that, as many as there are in one place. */
export function viewOf(
  nodes: Node[],
  { getNodesBounds }: Flow,
  size: CanvasSize,
  minZoom: number = fitViewOptions.minZoom,
): Viewport | undefined {
  const viewAround = (some: Node[], maxZoom: number = fitViewOptions.maxZoom) =>
    getViewportForBounds(
      getNodesBounds(some),
      size.width,
      size.height,
      minZoom,
      maxZoom,
      fitViewOptions.padding,
    );
  if (!size.width || !size.height || !getNodesBounds(nodes).width) return undefined;
  const whole = viewAround(nodes);
  const seen = nodesIn(whole, nodes, { getNodesBounds }, size);
  if (seen.length === nodes.length) return whole;
  // A single node far away draws the middle of the whole from all others.
  const gathered = nodesIn(viewAround(middleOf(nodes), minZoom), nodes, { getNodesBounds }, size);
  return gathered.length > seen.length ? viewAround(gathered) : whole;
}

/** The nodes that a view shows whole. */
export const nodesIn = (
  { x, y, zoom }: Viewport,
  nodes: Node[],
  { getNodesBounds }: Flow,
  { width, height }: CanvasSize,
) =>
  nodes.filter((node) => {
    const box = getNodesBounds([node]);
    const left = box.x * zoom + x;
    const top = box.y * zoom + y;
    return left >= 0 && left + box.width * zoom <= width && top >= 0 && top + box.height * zoom <= height;
  });

/** Where a large canvas begins: at the designs in its middle, as to draw the whole would hold up the first pictures. */
export function viewOfMiddle(nodes: Node[]): Viewport | undefined {
  const [middle] = middleOf(nodes);
  return middle && { x: 32 - middle.position.x, y: 56 - middle.position.y, zoom: 1 };
}

function middleOf(nodes: Node[]): Node[] {
  const x = median(nodes.map(({ position }) => position.x));
  const y = median(nodes.map(({ position }) => position.y));
  const distance = ({ position }: Node) => Math.hypot(position.x - x, position.y - y);
  return nodes.toSorted((a, b) => distance(a) - distance(b)).slice(0, 1);
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;
