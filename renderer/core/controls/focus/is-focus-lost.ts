/** True when what had the focus is gone, or is about to go with a dialog that closes. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return (
    !activeElement ||
    activeElement === document.body ||
    activeElement.closest('.vostrel-closing-dialog') !== null
  );
}
