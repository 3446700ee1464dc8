import { useEffect, useEffectEvent } from 'react';

/** Escape closes something that isn't a dialog, from wherever the focus is, unless the key is meant for another. */
export function useClosingKey(isOpen: boolean, close: () => void): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, keyCode, isComposing, repeat, defaultPrevented, target } = event;
    if (key !== 'Escape' || defaultPrevented || repeat || isComposing || keyCode === 229) return;
    const isInDialog = target instanceof Element && target.closest('[role="dialog"]');
    if (!isInDialog && !document.querySelector('[role="dialog"][aria-modal="true"]')) close();
  });
  useEffect(() => {
    if (!isOpen) return undefined;
    const listen = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, [isOpen]);
}
