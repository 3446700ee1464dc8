import type { Locator } from 'playwright-core';
import { ask, partOf } from './own-world.ts';
import type { PageElement, PageWork } from './page-element.ts';

/*
 * While their list is open, some fields hide the rest of the page from screen readers, though people see it as before.
 * Some bar it as well, so that a press there only closes the list.
 */

/** What wasn't hidden when an action began without such a list. */
type Memory = { vostrelOpen?: WeakSet<PageElement> };

/** Of the elements that are hidden from screen readers, those that only an open list hides. */
export const besideList = (found: Locator): Locator => partOf(found, hiddenByList);

/**
 * Tells whether a field had to be left before an action, as its open list bars the target. If it only hides that, a press
 * reaches it, and some dialogs would give the field the focus back.
 */
export const leaveOpenList = (target: Locator): Promise<boolean> =>
  ask(target, leaveBarring, undefined, { timeout: 2000 });

/** What is hidden twice is so by itself, too, and a field in a dialog has nothing to do with the page behind. */
const hiddenByList: PageWork<undefined, PageElement | null> = (element, tools) => {
  const hiding: PageElement[] = [];
  for (let box: PageElement | null = element; box; box = tools.parentOf(box)) {
    if (box.matches('[aria-hidden=true],[inert]')) hiding.push(box);
  }
  const [hidden, ...others] = hiding;
  // The list may have been closed meanwhile.
  if (!hidden) return element;
  const field = tools.focused();
  if (!field?.matches('[role=combobox][aria-expanded=true]')) return null;
  if (others.length > 0 || !(globalThis as Memory).vostrelOpen?.has(hidden)) return null;
  const dialog = tools.dialogOf(field);
  return !dialog || tools.isWithin(element, dialog) ? element : null;
};

const leaveBarring: PageWork<undefined, boolean> = (target, { focused, parentOf }) => {
  const field = focused();
  if (!field?.matches('[role=combobox][aria-expanded=true]')) {
    const open = target.ownerDocument.querySelectorAll('body :not([aria-hidden=true],[inert])');
    (globalThis as Memory).vostrelOpen = new WeakSet(open);
    return false;
  }
  let box: PageElement | null = target;
  while (box && !box.matches('[inert]')) box = parentOf(box);
  if (!box) return false;
  field.blur();
  return true;
};
