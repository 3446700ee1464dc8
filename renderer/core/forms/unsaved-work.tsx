import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useConfirmDiscard } from '../controls/dialogs/confirm-discard.tsx';
import { noteOpenWork } from '../session/open-work.ts';
import { useReportedFlag } from './use-reported-flag.ts';

type UnsavedWork = {
  /** Counts one more form with unsaved text, until the returned function is called. */
  note: () => () => void;
  /** Takes a step that ends the forms, after asking when typed text would be lost. */
  leave: (step: () => void) => void;
  /** Whether any form holds unsaved text at this moment. */
  isUnsaved: () => boolean;
};

const UnsavedWorkContext = createContext<UnsavedWork>({
  note: () => () => {},
  leave: (step) => step(),
  isUnsaved: () => false,
});

type Props = {
  /** Told whenever the first form gets unsaved text or the last one has none left. */
  onChange?: (isUnsaved: boolean) => void;
  children: ReactNode;
};

/** Knows whether any form within it holds text that is not saved yet. */
export function UnsavedWorkScope({ onChange = () => {}, children }: Props) {
  const confirmDiscard = useConfirmDiscard();
  const [isUnsaved, setIsUnsaved] = useState(false);
  const count = useRef(0);
  useReportedFlag(isUnsaved, onChange);

  const work = useMemo<UnsavedWork>(() => {
    const add = (difference: number) => {
      count.current += difference;
      setIsUnsaved(count.current > 0);
    };
    return {
      note: () => {
        add(1);
        return () => add(-1);
      },
      isUnsaved: () => count.current > 0,
      leave: (step) => {
        if (count.current === 0) step();
        else confirmDiscard({ messageClass: 'vostrel-unsaved-work__message', onDiscard: step });
      },
    };
  }, [confirmDiscard]);
  return <UnsavedWorkContext value={work}>{children}</UnsavedWorkContext>;
}

/** Has the scope around a form, and whoever quits, be asked before the form's text is lost. */
export function useUnsavedWork(isUnsaved: boolean): void {
  const { note } = useContext(UnsavedWorkContext);
  useEffect(() => (isUnsaved ? note() : undefined), [isUnsaved, note]);
  useOpenWork(isUnsaved);
}

/** Has only whoever quits be asked, as leaving the screen loses nothing. */
export function useOpenWork(isOpen: boolean): void {
  useEffect(() => (isOpen ? noteOpenWork() : undefined), [isOpen]);
}

export const useLeaveForms = () => useContext(UnsavedWorkContext).leave;

export const useIsUnsaved = () => useContext(UnsavedWorkContext).isUnsaved;
