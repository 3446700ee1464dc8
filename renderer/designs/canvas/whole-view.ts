import {
  getViewportForBounds,
  type Node,
  type ReactFlowInstance,
  type Rect,
  type Viewport,
} from '@xyflow/react';

/** Leaves room for the title bars, which stand above their designs. */
export const fitViewOptions = {
  minZoom: 0.2,
  maxZoom: 1,
  padding: { top: '56px', x: '32px', bottom: '32px' },
} as const;

/** The view that shows all nodes or, where they lie too far apart for that, those in their midst. */
export function wholeView(
  { getNodes, getNodesBounds }: Pick<ReactFlowInstance, 'getNodes' | 'getNodesBounds'>,
  width: number,
  height: number,
): Viewport | undefined {
  const { minZoom, maxZoom: largest, padding } = fitViewOptions;
  const nodes = getNodes();
  const bounds = getNodesBounds(nodes);
  if (!width || !height || !bounds.width) return undefined;
  const viewOf = (shown: Rect, maxZoom: number) =>
    getViewportForBounds(shown, width, height, minZoom, maxZoom, padding);
  const whole = viewOf(bounds, largest);
  const isSeen = (node: Node) => {
    const box = getNodesBounds([node]);
    const x = (box.x + box.width / 2) * whole.zoom + whole.x;
    const y = (box.y + box.height / 2) * whole.zoom + whole.y;
    return x > 0 && x < width && y > 0 && y < height;
  };
  // The middle of the whole may be empty: a single node far away draws it from all others.
  return nodes.some(isSeen) ? whole : viewOf(getNodesBounds(middleOf(nodes)), minZoom);
}

function middleOf(nodes: Node[]): Node[] {
  const x = median(nodes.map(({ position }) => position.x));
  const y = median(nodes.map(({ position }) => position.y));
  const distance = ({ position }: Node) => Math.hypot(position.x - x, position.y - y);
  return nodes.toSorted((a, b) => distance(a) - distance(b)).slice(0, 1);
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;
