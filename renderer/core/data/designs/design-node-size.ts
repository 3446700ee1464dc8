import type { Design } from './design-records.ts';

/** Between designs that the canvas places by itself. */
export const PLACEMENT_GAP = 80;

const defaultNodeSize = 88;
const captionHeight = 30;

/** Size of a design's box on the canvas; its image's aspect is unknown until it has loaded. */
export function designNodeSize(design: Pick<Design, 'nodeSize'>, imageAspect = 4 / 3) {
  const width = (design.nodeSize ?? defaultNodeSize) * 2.5;
  return { width, height: width / imageAspect + captionHeight };
}

export function shallowEqualRecord(a: Record<string, unknown>, b: Record<string, unknown>): boolean {
  const keys = Object.keys(b);
  return Object.keys(a).length === keys.length && keys.every((key) => key in a && a[key] === b[key]);
}
