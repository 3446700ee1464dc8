const coveredHeight = '--vostrel-covered-height';
/** Leaves room for the outline of what has the focus. */
const gap = 8;

/** Tells the page how much a header covers that may grow while the rest scrolls behind it. */
function followHeight(header: HTMLElement): () => void {
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => {
    const { offsetHeight, parentElement } = header;
    // A hidden one covers nothing, and another may be in sight.
    if (!offsetHeight) return style.removeProperty(coveredHeight);
    style.setProperty(coveredHeight, `${offsetHeight + gap}px`);
    const { activeElement } = document;
    if (header.contains(activeElement) || !parentElement?.contains(activeElement)) return;
    const { top, bottom } = header.getBoundingClientRect();
    const focused = activeElement?.getBoundingClientRect();
    if (focused && focused.top < bottom && focused.bottom > top)
      activeElement?.scrollIntoView({ block: 'nearest' });
  });
  observer.observe(header);
  return () => {
    observer.disconnect();
    style.removeProperty(coveredHeight);
  };
}

/** Marks a header that stays in place: what gets the focus comes to stand below it. */
export const staysAbove = { 'data-stays': 'above', ref: followHeight };
