import { type RefObject, useEffect, useEffectEvent } from 'react';

const modalDialog = '[role="dialog"][aria-modal="true"]';

/**
 * Closes a panel or dialog with Escape, wherever the focus is. A key that is meant for a menu, a list of choices or a
 * dialog above is left to that; the widget kit would close two dialogs with one press.
 */
export function useClosingKey(
  isOpen: boolean,
  close: () => void,
  /** A panel is named by its element: behind another page it hears no keys. */
  layer: RefObject<HTMLElement | null> | 'dialog',
): void {
  const isDialog = layer === 'dialog';
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, keyCode, isComposing, repeat, defaultPrevented, target } = event;
    if (key !== 'Escape' || defaultPrevented || repeat || isComposing || keyCode === 229) return;
    if (!isDialog && !layer.current?.checkVisibility()) return;
    const other = target instanceof Element && target.closest('[role="dialog"], [role="menu"]');
    const isElsewhere = other && !(isDialog && other.matches(modalDialog));
    if (!isElsewhere) close();
  });
  const own = isDialog ? 1 : 0;
  useEffect(() => {
    if (!isOpen) return undefined;
    let isForOther = false;
    // Looked up before the key gets there: an open list of choices or a dialog above closes itself with the same key.
    const look = ({ target }: KeyboardEvent) => {
      const isForList = target instanceof Element && target.matches('[data-expanded]');
      isForOther = isForList || document.querySelectorAll(modalDialog).length > own;
    };
    const listen = (event: KeyboardEvent) => {
      if (!isForOther) press(event);
    };
    window.addEventListener('keydown', look, { capture: true });
    window.addEventListener('keydown', listen);
    return () => {
      window.removeEventListener('keydown', look, { capture: true });
      window.removeEventListener('keydown', listen);
    };
  }, [isOpen, own]);
}
