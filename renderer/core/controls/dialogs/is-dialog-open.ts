/**
 * While a dialog is open, keys and mouse buttons mustn't reach the page behind it. The lists of filters and menus are
 * dialogs, too, but only lie over the page.
 */
export function isDialogOpen(): boolean {
  return document.querySelector('[role="dialog"][aria-modal="true"]') !== null;
}
