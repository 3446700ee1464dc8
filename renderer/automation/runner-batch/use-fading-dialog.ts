import { useEffect, useState } from 'react';

/**
 * For a dialog that its parent removes on `onClose`: that is called only after it has faded out and returned the focus.
 */
export function useFadingDialog(onClose: () => void) {
  const [opened, setOpened] = useState(false);
  // Opened after the first render, so that the dialog can return the focus to where it was.
  useEffect(() => setOpened(true), []);
  const close = () => setOpened(false);
  return { close, dialog: { opened, onClose: close, onExitTransitionEnd: onClose } };
}
