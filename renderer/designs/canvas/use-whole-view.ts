import type { ReactFlowInstance, XYPosition } from '@xyflow/react';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { wholeView } from './whole-view.ts';

type Options = {
  /** Null for a large canvas: its pictures load while the user moves about, which must not move the view. */
  nodes: readonly unknown[] | null;
  positions: ReadonlyMap<string, XYPosition>;
  choice: string | undefined;
  isWholeAtFirst: boolean;
};

const touches = ['pointerdown', 'wheel', 'keydown'] as const;
/** Waits for more pictures, as each one that loads changes the size of its design. */
const settlingMs = 100;
/** A large canvas that has just opened shows its first pictures before anything moves. */
const openingMs = 1000;

/**
 * Shows all nodes until somebody touches the canvas or a colleague rearranges it, and again once the user has chosen
 * others; in between only the middle of the view is kept when the window changes its size.
 */
export function useWholeView(
  canvas: RefObject<HTMLElement | null>,
  flow: ReactFlowInstance,
  { nodes, positions, choice, isWholeAtFirst }: Options,
): { isWhole: RefObject<boolean>; showWhole: () => void } {
  const { getNodes, getNodesBounds, getViewport, setViewport } = flow;
  const isWhole = useRef(isWholeAtFirst);
  const [firstChoice] = useState(choice);
  const showWhole = useCallback(() => {
    isWhole.current = true;
    const { clientWidth = 0, clientHeight = 0 } = canvas.current ?? {};
    const whole = wholeView({ getNodes, getNodesBounds }, clientWidth, clientHeight);
    const { x, y, zoom } = getViewport();
    if (whole && (whole.x !== x || whole.y !== y || whole.zoom !== zoom)) void setViewport(whole);
  }, [canvas, getNodes, getNodesBounds, getViewport, setViewport]);

  const shown = useRef<Pick<Options, 'positions' | 'choice'>>(null);
  useEffect(() => {
    const before = shown.current;
    shown.current = { positions, choice };
    if (before && before.choice !== choice) isWhole.current = true;
    else if (before && before.positions !== positions) isWhole.current = false;
  }, [positions, choice]);

  useEffect(() => {
    if (!isWhole.current) return;
    const isOpening = !nodes && choice === firstChoice;
    const pause = isOpening ? openingMs : settlingMs;
    const settled = setTimeout(() => isWhole.current && showWhole(), pause);
    return () => clearTimeout(settled);
  }, [nodes, choice, firstChoice, showWhole]);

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

  return { isWhole, showWhole };
}
