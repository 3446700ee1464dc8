/** Keys and mouse buttons that lead elsewhere belong to an open dialog first. */
export function isDialogOpen(): boolean {
  return document.querySelector('[role="dialog"]') !== null;
}
