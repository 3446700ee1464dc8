import { useEffect, useState } from 'react';

/** For a dialog that is gone once `onClose` is told: it fades first, and gives the focus back. */
export function useFadingDialog(onClose: () => void) {
  const [opened, setOpened] = useState(false);
  // A dialog that is open from its first moment would not know who had the focus before.
  useEffect(() => setOpened(true), []);
  const close = () => setOpened(false);
  return { close, dialog: { opened, onClose: close, onExitTransitionEnd: onClose } };
}
