import type { ReactFlowInstance } from '@xyflow/react';

const margin = 24;

const shiftOf = (start: number, end: number, from: number, to: number) => {
  if (start < from + margin) return from + margin - start;
  return end > to - margin ? Math.max(to - margin - end, from + margin - start) : 0;
};

/** Moves the view no further than it takes to see what the keyboard has come to. */
export function bringIntoSight(
  { getViewport, setViewport }: Pick<ReactFlowInstance, 'getViewport' | 'setViewport'>,
  canvas: Element,
  element: Element,
): void {
  const frame = canvas.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  const x = shiftOf(box.left, box.right, frame.left, frame.right);
  const y = shiftOf(box.top, box.bottom, frame.top, frame.bottom);
  const viewport = getViewport();
  if (x || y) void setViewport({ ...viewport, x: viewport.x + x, y: viewport.y + y });
}
