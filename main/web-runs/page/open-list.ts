import type { Locator } from 'playwright-core';
import { ask, partOf } from './own-world.ts';
import type { PageElement, PageWork } from './page-element.ts';

/*
 * While their list is open, some fields hide the rest of the page from screen readers, though people see it as before.
 * Some bar it as well, so that a press there only closes the list.
 */

/** Of the elements that are hidden from screen readers, those that only an open list hides. */
export const besideList = (found: Locator): Locator => partOf(found, hiddenByList);

/**
 * Tells whether a field had to be left, as its open list bars the target. If it only hides that, a press reaches it, and some
 * dialogs would give the field the focus back.
 */
export const leaveOpenList = (target: Locator): Promise<boolean> =>
  ask(target, leaveBarring, undefined, { timeout: 2000 });

/** What is hidden twice is so by itself, too, and a field in a dialog has nothing to do with the page behind. */
const hiddenByList: PageWork<undefined, PageElement | null> = (element, tools) => {
  const hiding: PageElement[] = [];
  for (let box: PageElement | null = element; box; box = tools.parentOf(box)) {
    if (box.matches('[aria-hidden=true],[inert]')) hiding.push(box);
  }
  // The list may have been closed meanwhile.
  if (hiding.length === 0) return element;
  const field = tools.focused();
  if (hiding.length > 1 || !field?.matches('[role=combobox][aria-expanded=true]')) return null;
  const dialog = field.closest('dialog,[role=dialog],[role=alertdialog]');
  return !dialog || tools.isWithin(element, dialog) ? element : null;
};

const leaveBarring: PageWork<undefined, boolean> = (target, { focused, parentOf }) => {
  let box: PageElement | null = target;
  while (box && !box.matches('[inert]')) box = parentOf(box);
  const field = focused();
  if (!box || !field?.matches('[role=combobox][aria-expanded=true]')) return false;
  field.blur();
  return true;
};
