/**
 * While a dialog is open, keys and mouse buttons mustn't reach the page behind it. The lists of filters and menus are
 * dialogs, too, but only lie over the page. One that fades is closed: quick hands go on at once.
 */
export function isDialogOpen(): boolean {
  return document.querySelector('[role="dialog"][aria-modal="true"]:not(.vostrel-closing-dialog *)') !== null;
}
