/**
 * True when what had the focus is gone, or is about to go with a dialog that closes. A heading only has it until a
 * control wants it, and so does a button that has nothing left to do.
 */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return (
    !activeElement ||
    activeElement === document.body ||
    activeElement.matches('h1, h2, [data-done]') ||
    activeElement.closest('.vostrel-closing-dialog') !== null
  );
}
