import { getViewportForBounds, type Node, type ReactFlowInstance, type Viewport } from '@xyflow/react';

/** Leaves room for the title bars, which stand above their designs. */
export const fitViewOptions = {
  minZoom: 0.2,
  maxZoom: 1,
  padding: { top: '56px', x: '32px', bottom: '32px' },
} as const;

/** The view that shows all nodes or, where they lie too far apart for that, as many as there are in one place. */
export function wholeView(
  { getNodes, getNodesBounds }: Pick<ReactFlowInstance, 'getNodes' | 'getNodesBounds'>,
  width: number,
  height: number,
): Viewport | undefined {
  const { minZoom, maxZoom, padding } = fitViewOptions;
  const nodes = getNodes();
  const bounds = getNodesBounds(nodes);
  if (!width || !height || !bounds.width) return undefined;
  const countSeen = (view: Viewport) =>
    nodes.filter((node) => {
      const box = getNodesBounds([node]);
      const x = (box.x + box.width / 2) * view.zoom + view.x;
      const y = (box.y + box.height / 2) * view.zoom + view.y;
      return x > 0 && x < width && y > 0 && y < height;
    }).length;
  const whole = getViewportForBounds(bounds, width, height, minZoom, maxZoom, padding);
  const seen = countSeen(whole);
  if (seen === nodes.length) return whole;
  // A single node far away draws the middle of the whole from all others.
  const middle = getNodesBounds(middleOf(nodes));
  const gathered = getViewportForBounds(middle, width, height, minZoom, minZoom, padding);
  return countSeen(gathered) > seen ? gathered : whole;
}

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
