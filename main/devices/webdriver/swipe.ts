import { randomUUID } from 'node:crypto';
import type { ScrollDirection } from '../../../shared/contracts/mobile-runs/scenario-actions.ts';

/** A rectangle on the screen, in the units of the device's window. */
export type ScreenRect = { x: number; y: number; width: number; height: number };

const smallestSide = 8;

/** Plans one finger's way across the part of `rect` that the window shows. */
export function planSwipe(direction: ScrollDirection, rect: ScreenRect, window: ScreenRect) {
  const left = Math.max(0, Math.ceil(rect.x));
  const top = Math.max(0, Math.ceil(rect.y));
  const width = Math.min(Math.floor(window.width), Math.floor(rect.x + rect.width)) - left;
  const height = Math.min(Math.floor(window.height), Math.floor(rect.y + rect.height)) - top;
  if (!(width >= smallestSide && height >= smallestSide)) throw new Error('INVALID_SCROLL_RECTANGLE');

  const at = (across: number, down: number) => ({
    x: Math.round(left + width * across),
    y: Math.round(top + height * down),
  });
  const ways = {
    // Content moves against the finger.
    down: [at(0.5, 0.75), at(0.5, 0.25)],
    up: [at(0.5, 0.25), at(0.5, 0.75)],
    right: [at(0.75, 0.5), at(0.25, 0.5)],
    left: [at(0.25, 0.5), at(0.75, 0.5)],
  } as const;
  const [start, end] = ways[direction];
  return {
    type: 'pointer',
    id: `vostrel-scroll-${randomUUID()}`,
    parameters: { pointerType: 'touch' },
    actions: [
      { type: 'pointerMove', duration: 0, origin: 'viewport', ...start },
      { type: 'pointerDown', button: 0 },
      { type: 'pause', duration: 80 },
      { type: 'pointerMove', duration: 450, origin: 'viewport', ...end },
      { type: 'pointerUp', button: 0 },
    ],
  };
}
