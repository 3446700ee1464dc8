import { useState } from 'react';

/** For a dialog that is gone once `onClose` is told: it fades first, and gives the focus back. */
export function useFadingDialog(onClose: () => void) {
  const [opened, setOpened] = useState(true);
  const close = () => setOpened(false);
  return { close, dialog: { opened, onClose: close, transitionProps: { onExited: onClose } } };
}
