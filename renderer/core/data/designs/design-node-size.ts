import type { Design } from './design-records.ts';

/** Between designs that the canvas places by itself. */
export const PLACEMENT_GAP = 80;

/** What a user can choose. */
export const NODE_SIZES = { min: 56, max: 160, step: 4 };
const defaultNodeSize = 88;
const captionHeight = 30;

/** A size that nobody could have chosen would cover the canvas, or be too small to see. */
export const shownNodeSize = ({ nodeSize }: Pick<Design, 'nodeSize'>) =>
  Math.min(Math.max(nodeSize ?? defaultNodeSize, NODE_SIZES.min), NODE_SIZES.max);

/** Size of a design's box on the canvas; its image's aspect is unknown until it has loaded. */
export function designNodeSize(design: Pick<Design, 'nodeSize'>, imageAspect = 4 / 3) {
  const width = shownNodeSize(design) * 2.5;
  return { width, height: width / imageAspect + captionHeight };
}

export function shallowEqualRecord(a: Record<string, unknown>, b: Record<string, unknown>): boolean {
  const keys = Object.keys(b);
  return Object.keys(a).length === keys.length && keys.every((key) => key in a && a[key] === b[key]);
}
