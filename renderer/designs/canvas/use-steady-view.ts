import { getViewportForBounds, type ReactFlowInstance } from '@xyflow/react';
import { type RefObject, useEffect } from 'react';

type Options = { minZoom: number; maxZoom: number; padding: Parameters<typeof getViewportForBounds>[5] };

/** While the canvas changes its size, who saw the whole goes on seeing it, and others keep the middle of their view. */
export function useSteadyView(
  canvas: RefObject<HTMLElement | null>,
  { getNodes, getNodesBounds, getViewport, setViewport }: ReactFlowInstance,
  { minZoom, maxZoom, padding }: Options,
): void {
  useEffect(() => {
    if (!canvas.current) return;
    let [width, height] = [0, 0];
    const observer = new ResizeObserver(([entry]) => {
      const size = entry?.contentRect;
      // A canvas that is hidden has no size, and comes back as it was.
      if (!size?.width || !size.height) return;
      const bounds = getNodesBounds(getNodes());
      const whole = (w: number, h: number) => getViewportForBounds(bounds, w, h, minZoom, maxZoom, padding);
      const now = getViewport();
      const before = whole(width, height);
      const wasWhole = Math.hypot(before.x - now.x, before.y - now.y) < 1 && before.zoom === now.zoom;
      const [x, y] = [now.x + (size.width - width) / 2, now.y + (size.height - height) / 2];
      if (width) void setViewport(wasWhole ? whole(size.width, size.height) : { ...now, x, y });
      [width, height] = [size.width, size.height];
    });
    observer.observe(canvas.current);
    return () => observer.disconnect();
  }, [canvas, getNodes, getNodesBounds, getViewport, setViewport, minZoom, maxZoom, padding]);
}
