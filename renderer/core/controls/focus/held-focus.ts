import { isFocusLost } from './is-focus-lost.ts';

/** Marks what stands in front of the window for a moment and is never what the user works on. */
export const messageMark = { 'data-message': true };

let held: HTMLElement | undefined;
/** A message has closed just now, and the user has not gone elsewhere since. */
let isMessageLeaving = false;
/** Longer than a dialog behind a message takes to come forward. */
const settlingMs = 100;

/** Watches which control the user is at, and gives the focus back to one that was only busy for a moment. */
export function holdFocus(): () => void {
  const hold = ({ target }: FocusEvent) => {
    if (!(target instanceof HTMLElement) || isInMessage(target)) return;
    if (isMessageLeaving && held && target !== held && target === startOfDialog(held)) {
      // Where the user was may be busy; then the keys go nowhere until it is free again.
      target.blur();
      held.focus({ preventScroll: true });
    } else held = target;
  };
  // A control that is being disabled loses the focus to nobody, just as one that the user has left for nothing.
  const letGo = ({ target, relatedTarget }: FocusEvent) => {
    if (target === held && !relatedTarget && !held?.matches(':disabled')) held = undefined;
  };
  const followUser = (event: Event) => {
    if (!(event instanceof KeyboardEvent) || event.key === 'Tab') isMessageLeaving = false;
  };
  const observer = new MutationObserver(() => {
    if (document.activeElement === document.body) giveFocusBack();
  });

  document.addEventListener('focusin', hold);
  document.addEventListener('focusout', letGo);
  document.addEventListener('pointerdown', followUser, true);
  document.addEventListener('keydown', followUser, true);
  observer.observe(document.body, { subtree: true, attributeFilter: ['disabled'] });
  return () => {
    document.removeEventListener('focusin', hold);
    document.removeEventListener('focusout', letGo);
    document.removeEventListener('pointerdown', followUser, true);
    document.removeEventListener('keydown', followUser, true);
    observer.disconnect();
  };
}

/** The widget kit gives no focus back from dialogs that stand in a stack. */
function giveFocusBack(): void {
  if (isFocusLost()) held?.focus({ preventScroll: true });
}

/** For the start of a question: keys that follow are meant for it, and it takes a moment to get the focus. */
export function keepKeysForMessage(): void {
  const control = held;
  if (control === document.activeElement) control?.blur();
  held = control;
}

/**
 * For the moments in which a message opens and closes: keys that are pressed while it fades belong to where the user
 * was. The dialog behind it would begin again at its first field.
 */
export function followMessage(isShown: boolean): void {
  isMessageLeaving = !isShown;
  if (!isShown) giveFocusBack();
}

/** For the end of a message that has faded. */
export function endMessage(): void {
  giveFocusBack();
  setTimeout(() => {
    isMessageLeaving = false;
  }, settlingMs);
}

const isInMessage = (element: Element) => element.closest('[data-message]') !== null;

/** Where the widget kit puts the focus in a dialog that comes forward. */
function startOfDialog(control: HTMLElement): Element | null | undefined {
  const dialog = control.closest('[role="dialog"]');
  return dialog?.querySelector('[data-autofocus]') ?? dialog?.querySelector('button');
}
