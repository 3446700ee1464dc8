import { getViewportForBounds, type ReactFlowInstance } from '@xyflow/react';
import { type RefObject, useCallback, useEffect, useRef } from 'react';

type Options = { minZoom: number; maxZoom: number; padding: Parameters<typeof getViewportForBounds>[5] };

const touches = ['pointerdown', 'wheel', 'keydown'] as const;
/** Waits for more pictures, as each one that loads changes the size of its design. */
const settlingMs = 100;

/**
 * Shows all nodes until somebody touches the canvas; from then on only the middle of the view is kept when the window
 * changes its size. Answers whether all nodes are shown, which the caller may set.
 */
export function useWholeView(
  canvas: RefObject<HTMLElement | null>,
  { getNodes, getNodesBounds, getViewport, setViewport }: ReactFlowInstance,
  { minZoom, maxZoom, padding }: Options,
  /** Null for a large canvas: its pictures load while the user moves about, which must not move the view. */
  nodes: readonly unknown[] | null,
  isWholeAtFirst: boolean,
): RefObject<boolean> {
  const isWhole = useRef(isWholeAtFirst);
  const showWhole = useCallback(() => {
    const { clientWidth: width, clientHeight: height } = canvas.current ?? {};
    const bounds = getNodesBounds(getNodes());
    if (!width || !height || !bounds.width) return;
    const whole = getViewportForBounds(bounds, width, height, minZoom, maxZoom, padding);
    const { x, y, zoom } = getViewport();
    if (whole.x !== x || whole.y !== y || whole.zoom !== zoom) void setViewport(whole);
  }, [canvas, getNodes, getNodesBounds, getViewport, setViewport, minZoom, maxZoom, padding]);

  useEffect(() => {
    if (!nodes || !isWhole.current) return;
    const settled = setTimeout(() => isWhole.current && showWhole(), settlingMs);
    return () => clearTimeout(settled);
  }, [nodes, showWhole]);

  useEffect(() => {
    const { current } = canvas;
    if (!current) return;
    const touch = () => {
      isWhole.current = false;
    };
    let [width, height] = [0, 0];
    const observer = new ResizeObserver(() => {
      const { clientWidth, clientHeight } = current;
      // While the canvas is hidden it has no size, and comes back as it was.
      if (!clientWidth || !clientHeight) return;
      const { x, y, zoom } = getViewport();
      // The first size is that of the first view.
      if (width && isWhole.current) showWhole();
      else if (width)
        void setViewport({ x: x + (clientWidth - width) / 2, y: y + (clientHeight - height) / 2, zoom });
      [width, height] = [clientWidth, clientHeight];
    });
    observer.observe(current);
    for (const event of touches) current.addEventListener(event, touch, { capture: true, passive: true });
    return () => {
      observer.disconnect();
      for (const event of touches) current.removeEventListener(event, touch, { capture: true });
    };
  }, [canvas, getViewport, setViewport, showWhole]);

  return isWhole;
}
