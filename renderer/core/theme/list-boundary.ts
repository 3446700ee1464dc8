/**
 * Where an open list may lie: in a dialog above its buttons, else in the whole window. The getters run each time a
 * list is placed, while its field has the focus.
 */
export const listBoundary = {
  x: 0,
  y: 0,
  get width() {
    return window.innerWidth;
  },
  get height() {
    const buttons = document.activeElement?.closest('[role=dialog]')?.querySelector('[type=submit]');
    return buttons?.getBoundingClientRect().top ?? window.innerHeight;
  },
};
