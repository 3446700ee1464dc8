/** While a dialog is open, keys and mouse buttons mustn't lead to another place. */
export function isDialogOpen(): boolean {
  return document.querySelector('[role="dialog"]') !== null;
}
