import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useKeptPlace } from '../../core/session/kept-work.ts';

type Dialog = 'ai' | 'snapshot' | 'figma';

/** The dialogs that the panel's menus open, one at a time. */
export function usePanelDialogs() {
  const [opened, setOpened] = useKeptPlace<Dialog | null>('panel dialog', null);
  // Once opened they stay mounted, so that they can fade out and keep what was typed.
  const [mounted, setMounted] = useState({
    ai: false,
    snapshot: false,
    figma: false,
    ...(opened && { [opened]: true }),
  });
  const addButton = useRef<HTMLButtonElement>(null);
  const close = () => setOpened(null);
  return {
    opened,
    mounted,
    addButton,
    close,
    open: (dialog: Dialog) => {
      setMounted((current) => ({ ...current, [dialog]: true }));
      setOpened(dialog);
    },
    returnToAddMenu: () => {
      // The menu's button may only be there again once the dialog is closed.
      flushSync(close);
      addButton.current?.focus();
    },
  };
}
