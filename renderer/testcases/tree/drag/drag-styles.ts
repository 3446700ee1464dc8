/*
 * Works out the transform of each row during a drag. The rows between the source and the gap shift
 * by the height of the dragged row, which itself moves into the space they leave.
 */
import type { CSSProperties } from 'react';
import type { RowList } from '../../../core/controls/rows/virtual-rows.tsx';
import { type Drag, draggedKey } from './use-drag-state.ts';

const shift = (distance: number): CSSProperties => ({ transform: `translateY(${distance}px)` });

/** Moves the rows between a dragged row and the place where it would land, so that the gap shows there. */
export function dragStyleOf(drag: Drag, layout: RowList) {
  const source = layout.indexOf(draggedKey(drag));
  // A folded section follows the pointer through a CSS variable until it is released; then it is
  // shifted into the gap like a test case.
  const isFollowing = drag.kind === 'section' && drag.fold !== undefined && !drag.releasedOn;
  const gapAt = drag.drop?.gapAt;
  const height = layout.endOf(source) - layout.startOf(source);
  return (index: number): CSSProperties | undefined => {
    if (index === source && isFollowing) {
      return { transform: 'translateY(var(--dragged-offset, 0))', transition: 'none', zIndex: 1 };
    }
    if (gapAt === undefined || source < 0) return undefined;
    if (index === source) {
      // With rows of 36 pixels, source 1 and gapAt 4, the target is 144 - 36 = 108, so the row
      // shifts by 72 while rows 2 and 3 move up by 36.
      const target = gapAt > source ? layout.endOf(gapAt - 1) - height : layout.startOf(gapAt);
      return shift(target - layout.startOf(source));
    }
    if (index > source && index < gapAt) return shift(-height);
    return index < source && index >= gapAt ? shift(height) : undefined;
  };
}
