type Rectangle = { x: number; y: number; width: number; height: number };

const inset = 8;
/** Less of a window than this can't be taken hold of; a maximised one overlaps the next display by some pixels. */
const leastInSight = 64;

/** Fills a display's work area but for a narrow margin; a small display lowers the minimum size too. */
export function mainWindowBounds(workArea: Rectangle) {
  const width = Math.max(1, workArea.width - 2 * inset);
  const height = Math.max(1, workArea.height - 2 * inset);
  return {
    x: workArea.x + inset,
    y: workArea.y + inset,
    width,
    height,
    minWidth: Math.min(800, width),
    minHeight: Math.min(600, height),
  };
}

/** Whether enough of a window lies on one of the displays, as one of them may be gone since it was last seen. */
export function isInSight(window: Rectangle, workAreas: readonly Rectangle[]): boolean {
  return workAreas.some((area) => {
    const width = Math.min(window.x + window.width, area.x + area.width) - Math.max(window.x, area.x);
    const height = Math.min(window.y + window.height, area.y + area.height) - Math.max(window.y, area.y);
    return Math.min(width, height) >= leastInSight;
  });
}
