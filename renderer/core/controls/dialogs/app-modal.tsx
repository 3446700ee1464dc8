import { Modal, type ModalProps, ModalStackContext } from '@mantine/core';
import { useFocusReturn } from '@mantine/hooks';
import { useContext, useEffect, useEffectEvent, useId, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from '../../language/use-translation.ts';
import { holdEnter } from '../focus/hold-enter.ts';
import { isFocusLost } from '../focus/is-focus-lost.ts';

/** A dialog over which a message may open: Escape and the focus belong to the one in front alone. */
export function AppModal({ opened, closeButtonProps, onExitTransitionEnd, ...modal }: ModalProps) {
  const { t } = useTranslation();
  // React's own id stays the same; one that changed would leave a dialog in the stack that nobody can close.
  const stackId = useId();
  const returnFocus = useFocusReturn({ opened });
  // Until the dialog has faded, the focus may stand on the button that closes the one behind it. The second half of
  // a double Enter would press that.
  const [isShown, setIsShown] = useState(opened);
  if (opened && !isShown) setIsShown(true);
  const isFading = isShown && !opened;
  useLayoutEffect(() => (isFading ? holdEnter() : undefined), [isFading]);
  const stack = useContext(ModalStackContext);
  const [opener] = useState(() => (opened ? document.activeElement : null));
  const leave = useEffectEvent(() => {
    // The widget kit keeps a dialog that goes without closing in its stack, and the one behind it hidden for good.
    stack?.removeModal(stackId);
    if (opened && isFocusLost() && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  });
  useEffect(() => () => leave(), []);
  return (
    <Modal
      {...modal}
      stackId={stackId}
      opened={opened}
      returnFocus={false}
      closeButtonProps={{ 'aria-label': t('common.close'), ...closeButtonProps }}
      // A message that closes together with the dialog gives the focus back into the dialog, which is about to go.
      onExitTransitionEnd={() => {
        // Without delay, as the user may press Enter as soon as the focus is back.
        flushSync(() => setIsShown(false));
        if (isFocusLost()) returnFocus();
        leaveCloseButton();
        onExitTransitionEnd?.();
      }}
    />
  );
}

/** When the opener is gone, the widget kit leaves the focus on the close button of the dialog behind. */
function leaveCloseButton(): void {
  const closeButton = document.activeElement?.closest('.mantine-Modal-close');
  closeButton?.closest<HTMLElement>('[role="dialog"]')?.focus({ preventScroll: true });
}
