import { isFocusLost } from './is-focus-lost.ts';
import { startOfDialog } from './start-of-dialog.ts';

/** Marks messages: the focus is never given back to a control in one. */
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
    if (held?.matches(':disabled') && target === dialogAround()) return;
    if (isMessageLeaving && held && target !== held && target === startOfDialog(held)) {
      // The held control may be disabled for now; keys then go nowhere until it is free again.
      target.blur();
      held.focus({ preventScroll: true });
    } else held = target;
  };
  // A control that is disabled or covered loses the focus just as when the user clicks beside it: no other one gets it.
  const letGo = ({ target, relatedTarget }: FocusEvent) => {
    if (!held || target !== held || relatedTarget) return;
    if (isOutOfReach(held)) queueMicrotask(waitInDialog);
    else held = undefined;
  };
  const followUser = (event: Event) => {
    if (!(event instanceof KeyboardEvent) || event.key === 'Tab') isMessageLeaving = false;
  };
  const observer = new MutationObserver(() => {
    const { activeElement } = document;
    if (activeElement === document.body) giveFocusBack();
    else if (activeElement === dialogAround()) returnFocus();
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

const dialogAround = () => held?.closest<HTMLElement>('[role="dialog"]');

/** While a control is disabled, its dialog has the focus: Tab doesn't leave it, and other keys do no harm there. */
function waitInDialog(): void {
  if (document.activeElement === document.body) dialogAround()?.focus({ preventScroll: true });
}

/** Gives the focus to a control, or holds it for one that is disabled for a moment. */
export function leadTo(control: HTMLElement): void {
  held = control;
  control.focus();
  waitInDialog();
}

/**
 * To be called before an answer is awaited that leads the user on. It may come late: the returned function tells
 * whether they are still at the same control, or nowhere.
 */
export function notePlace(): () => boolean {
  const place = held;
  return () => held === place || isFocusLost();
}

/** Leads the user back from a message to the control where they were. */
export function returnFocus(): void {
  held?.focus({ preventScroll: true });
}

/** The widget kit gives no focus back from dialogs that stand in a stack. */
function giveFocusBack(): void {
  if (isFocusLost()) returnFocus();
}

/**
 * To be called when a question opens. It gets the focus a moment later, and keys pressed until then must not reach
 * the control behind it.
 */
export function keepKeysForMessage(): void {
  const control = held;
  if (control === document.activeElement) control?.blur();
  held = control;
}

/**
 * To be called when a message opens or closes. Keys pressed while it fades belong to the control that the user was
 * at, but the dialog behind it would put the focus on its own first field.
 */
export function followMessage(isShown: boolean): void {
  isMessageLeaving = !isShown;
  if (!isShown) giveFocusBack();
}

/** To be called when a message has faded. */
export function endMessage(): void {
  giveFocusBack();
  setTimeout(() => {
    isMessageLeaving = false;
  }, settlingMs);
}

const isOutOfReach = (control: Element) =>
  control.matches(':disabled') || getComputedStyle(control).getPropertyValue('interactivity') === 'inert';

const isInMessage = (element: Element) => element.closest('[data-message]') !== null;
