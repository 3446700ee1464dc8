import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';

type Dialog = 'ai' | 'snapshot' | 'figma';

/** What the panel's menus open over it, one at a time. */
export function usePanelDialogs() {
  const [opened, setOpened] = useState<Dialog | null>(null);
  // They stay mounted once they were open, for their closing and for what was typed in them.
  const [mounted, setMounted] = useState({ ai: false, snapshot: false, figma: false });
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
      // The menu's entry that opened the dialog is gone; its button may have been as well.
      flushSync(close);
      addButton.current?.focus();
    },
  };
}
