import type { Locator } from 'playwright-core';
import { partOf } from './own-world.ts';
import type { PageElement, PageWork } from './page-element.ts';

/**
 * Of several elements, those that no dialog bars. A button that opens a dialog often has the name of the one that confirms
 * there, and the page may have the dialog's fields, too. Most dialogs bar the page, but only some hide it from the driver.
 */
export async function inFront(found: Locator): Promise<Locator> {
  // The only one stays what is meant when something comes to lie over it, such as the calendar of the field before.
  if ((await found.count()) < 2) return found;
  const front = partOf(found, unlessBarred);
  return (await front.count()) > 0 ? front : found;
}

type Page = { innerWidth: number; innerHeight: number };

const unlessBarred: PageWork<undefined, PageElement | null> = (element, tools) => {
  const { dialogOf, elementAt, isSameText, isWithin, metAt, textOf } = tools;
  const { innerWidth, innerHeight } = globalThis as unknown as Page;
  const lookDown = (x: number) =>
    Array.from({ length: 10 }, (_, row) => elementAt(x, ((row + 0.5) * innerHeight) / 10));
  const sides = [4, innerWidth - 20].flatMap(lookDown);
  const met = [...sides, ...[0.35, 0.5, 0.65].flatMap((part) => lookDown(part * innerWidth))];
  const dialogs = [...new Set(met.map(dialogOf))].filter((one) => one !== null);
  if (dialogs.length === 0 || dialogs.some((one) => isWithin(element, one))) return element;

  // Around a dialog that bars the page there is nothing to read but the dialog itself.
  const texts = ['', ...dialogs.map(textOf)];
  const isBarred = sides.every(
    (one) => !one || dialogOf(one) || texts.some((text) => isSameText(text, textOf(one))),
  );
  return isBarred && !isWithin(metAt(element), element) ? null : element;
};
