type Rectangle = { x: number; y: number; width: number; height: number };

const inset = 8;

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
