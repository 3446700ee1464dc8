/** True when what had the focus is gone, or is about to go with the dialog that holds it. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return (
    !activeElement || activeElement === document.body || activeElement.closest('[role="dialog"]') !== null
  );
}
