import { Modal, type ModalProps, ModalStackContext } from '@mantine/core';
import { useContext, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from '../../language/use-translation.ts';
import { holdEnter } from '../focus/hold-enter.ts';
import { isFocusLost } from '../focus/is-focus-lost.ts';
import { startOfDialog } from '../focus/start-of-dialog.ts';

/** How to close each open dialog, the one in front last. */
const openDialogs: (() => void)[] = [];

/** A dialog over which a message may open: Escape and the focus belong to the one in front alone. */
export function AppModal(props: ModalProps) {
  const { opened, onClose, closeButtonProps, onExitTransitionEnd, returnFocus = true, ...modal } = props;
  const { t } = useTranslation();
  // React's own id stays the same; one that changed would leave a dialog in the stack that nobody can close.
  const stackId = useId();
  const opener = useRef<Element>(null);
  useLayoutEffect(() => {
    if (opened) opener.current = document.activeElement;
  }, [opened]);
  const leadBack = () => {
    if (!returnFocus) return;
    // The widget kit puts the focus on the start of the dialog behind.
    const isLost = isFocusLost() || document.activeElement === startOfDialog(opener.current);
    if (isLost && opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true });
  };
  // Until the dialog has faded, the focus may stand on the button that closes the one behind it. The second half of
  // a double Enter would press that.
  const [isShown, setIsShown] = useState(opened);
  if (opened && !isShown) setIsShown(true);
  const isFading = isShown && !opened;
  useLayoutEffect(() => (isFading ? holdEnter() : undefined), [isFading]);
  const close = useEffectEvent(onClose);
  useLayoutEffect(() => {
    if (!opened) return undefined;
    const closeThis = () => close();
    openDialogs.push(closeThis);
    return () => void openDialogs.splice(openDialogs.indexOf(closeThis), 1);
  }, [opened]);
  const stack = useContext(ModalStackContext);
  const leave = useEffectEvent(() => {
    // The widget kit keeps a dialog that goes without closing in its stack, and the one behind it hidden for good.
    stack?.removeModal(stackId);
    if (opened) leadBack();
  });
  useEffect(() => () => leave(), []);
  return (
    <Modal
      {...modal}
      stackId={stackId}
      opened={opened}
      // A dialog that opens takes its place in the widget kit's stack a moment later. An Escape that comes before is
      // still handed to the one behind.
      onClose={() => openDialogs.at(-1)?.()}
      returnFocus={false}
      closeButtonProps={{ 'aria-label': t('common.close'), ...closeButtonProps }}
      // A message that closes together with the dialog gives the focus back into the dialog, which is about to go.
      onExitTransitionEnd={() => {
        // Without delay, as the user may press Enter as soon as the focus is back.
        flushSync(() => setIsShown(false));
        leadBack();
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
