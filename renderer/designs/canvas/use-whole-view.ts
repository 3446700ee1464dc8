import type { ReactFlowInstance, XYPosition } from '@xyflow/react';
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useNewDesigns } from './use-new-designs.ts';
import { farthestZoomFor, fitViewOptions, nodesIn, viewOf } from './whole-view.ts';

type Options = {
  designs: readonly Design[];
  /** Null for a large canvas: its pictures load while the user moves about, which must not move the view. */
  nodes: readonly unknown[] | null;
  positions: ReadonlyMap<string, XYPosition>;
  choice: string | undefined;
  /** Whether newer designs may be about to come. */
  isReading: boolean;
  isWholeAtFirst: boolean;
  /** How the canvas was left; who had seen all designs finds them as small again. */
  leftZoom: number | undefined;
};

const touches = ['pointerdown', 'wheel', 'keydown'] as const;
/** Waits for more pictures, as each one that loads changes the size of its design. */
const settlingMs = 100;
/** A large canvas that has just opened shows its first pictures before anything moves. */
const openingMs = 1000;

/**
 * Shows all nodes until somebody touches the canvas or a colleague rearranges it, and again once the user has chosen
 * others; in between only the middle of the view is kept when the window changes its size. A canvas that is opened
 * shows what has come since it was last touched, if not all can be seen.
 */
export function useWholeView(
  canvas: RefObject<HTMLElement | null>,
  flow: ReactFlowInstance,
  { designs, nodes, positions, choice, isReading, isWholeAtFirst, leftZoom = 1 }: Options,
): { isWhole: RefObject<boolean>; minZoom: number; showWhole: () => void } {
  const { getNodes, getNodesBounds, getViewport, setViewport } = flow;
  const [minZoom, setMinZoom] = useState(Math.min(fitViewOptions.minZoom, leftZoom));
  const [isShown, setIsShown] = useState(true);
  const { newIds, markSeen } = useNewDesigns(designs, { isShown, isRemembered: choice !== undefined });
  const isWhole = useRef(isWholeAtFirst);
  const prefersNew = useRef(true);
  const isOpening = useRef(true);
  const leastZoom = useRef(minZoom);
  const [firstChoice] = useState(choice);

  const show = useCallback(() => {
    const { clientWidth: width = 0, clientHeight: height = 0 } = canvas.current ?? {};
    const size = { width, height };
    const all = getNodes();
    const fresh = prefersNew.current ? all.filter(({ id }) => newIds.has(id)) : [];
    const missesNew = (view: ReturnType<typeof getViewport>) =>
      nodesIn(view, fresh, { getNodesBounds }, size).length < fresh.length;
    const before = getViewport();
    if (!isWhole.current && !missesNew(before)) return;
    isWhole.current = true;
    const whole = viewOf(all, { getNodesBounds }, size, leastZoom.current);
    const view = whole && missesNew(whole) ? viewOf(fresh, { getNodesBounds }, size) : whole;
    if (!view) return;
    setMinZoom(Math.min(fitViewOptions.minZoom, view.zoom));
    if (view.x !== before.x || view.y !== before.y || view.zoom !== before.zoom) void setViewport(view);
  }, [canvas, newIds, getNodes, getNodesBounds, getViewport, setViewport]);

  const shown = useRef<Pick<Options, 'positions' | 'choice'>>(null);
  useEffect(() => {
    const before = shown.current;
    shown.current = { positions, choice };
    if (before && before.choice !== choice) {
      isWhole.current = true;
      prefersNew.current = false;
    } else if (before && before.positions !== positions && !isOpening.current) {
      isWhole.current = false;
      prefersNew.current = false;
    }
    if (!isShown) {
      isOpening.current = true;
      prefersNew.current = true;
    }
  }, [positions, choice, isShown]);

  useEffect(() => {
    if (!isShown) return;
    const pause = !nodes && choice === firstChoice ? openingMs : settlingMs;
    const settled = setTimeout(() => {
      show();
      if (!isReading) isOpening.current = false;
    }, pause);
    return () => clearTimeout(settled);
  }, [nodes, choice, firstChoice, isShown, isReading, show]);

  const touch = useEffectEvent(() => {
    isWhole.current = false;
    prefersNew.current = false;
    markSeen();
  });
  useEffect(() => {
    const { current } = canvas;
    if (!current) return;
    const noteTouch = () => touch();
    let [width, height] = [0, 0];
    const observer = new ResizeObserver(() => {
      const { clientWidth, clientHeight } = current;
      // While the canvas is hidden it has no size, and comes back as it was.
      const isVisible = clientWidth > 0 && clientHeight > 0;
      setIsShown(isVisible);
      if (!isVisible) return;
      const { x, y, zoom } = getViewport();
      // The first size is that of the first view.
      if (width && isWhole.current) show();
      else if (width)
        void setViewport({ x: x + (clientWidth - width) / 2, y: y + (clientHeight - height) / 2, zoom });
      [width, height] = [clientWidth, clientHeight];
    });
    observer.observe(current);
    for (const event of touches) current.addEventListener(event, noteTouch, { capture: true, passive: true });
    return () => {
      observer.disconnect();
      for (const event of touches) current.removeEventListener(event, noteTouch, { capture: true });
    };
  }, [canvas, getViewport, setViewport, show]);

  const showWhole = () => {
    isWhole.current = true;
    prefersNew.current = false;
    // Who asks for all designs gets them, however small they are then.
    leastZoom.current = farthestZoomFor(designs.length);
    show();
  };
  return { isWhole, minZoom, showWhole };
}
