import type { Locator } from 'playwright-core';

type Field = { type?: string; value: string; cloneNode(): Field };
type PageApis = {
  OffscreenCanvas: new (width: number, height: number) => { getContext(kind: '2d'): { fillStyle: string } };
};

/**
 * Whether the browser itself would keep this value in the field. It empties a date that is written in another way and
 * moves a number into its range without a word, and the site would get something else than the test says.
 */
export const fieldTakesValue = (target: Locator, text: string): Promise<boolean> =>
  target.evaluate(keepsValue, text.trim());

/** Runs within the page: nothing from outside this function is known there. */
function keepsValue(element: unknown, text: string): boolean {
  const field = element as Field;
  const set = () => {
    // A copy, as the site may answer to a change of the field with one of its own.
    const copy = field.cloneNode();
    copy.value = text;
    return copy.value;
  };
  switch (field.type) {
    case 'date':
    case 'time':
    case 'datetime-local':
    case 'month':
    case 'week':
      return text === '' || set() !== '';
    case 'range':
      return Number(text) === Number(set());
    case 'color': {
      const { OffscreenCanvas } = globalThis as unknown as PageApis;
      const paint = new OffscreenCanvas(1, 1).getContext('2d');
      // Stays if the text is no color, for which the field would choose black.
      paint.fillStyle = '#ffffff';
      paint.fillStyle = text;
      return paint.fillStyle === set();
    }
    default:
      return true;
  }
}
