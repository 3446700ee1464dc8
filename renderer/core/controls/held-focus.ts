import { isFocusLost } from './is-focus-lost.ts';

/** Marks what stands in front of the window for a moment and is never what the user works on. */
export const messageMark = { 'data-message': true };

let held: HTMLElement | undefined;

/** Watches which control the user is at, and gives the focus back to one that was only busy for a moment. */
export function holdFocus(): () => void {
  const hold = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && !target.closest('[data-message]')) held = target;
  };
  // A control that is being disabled loses the focus to nobody, just as one that the user has left for nothing.
  const letGo = ({ target, relatedTarget }: FocusEvent) => {
    if (target === held && !relatedTarget && !held?.matches(':disabled')) held = undefined;
  };
  const observer = new MutationObserver(() => {
    if (document.activeElement === document.body) giveFocusBack();
  });

  document.addEventListener('focusin', hold);
  document.addEventListener('focusout', letGo);
  observer.observe(document.body, { subtree: true, attributeFilter: ['disabled'] });
  return () => {
    document.removeEventListener('focusin', hold);
    document.removeEventListener('focusout', letGo);
    observer.disconnect();
  };
}

/** For the end of a message; the widget kit gives no focus back from dialogs that stand in a stack. */
export function giveFocusBack(): void {
  if (isFocusLost()) held?.focus({ preventScroll: true });
}
