import type { PageWork } from '../page/page-element.ts';

/** What people read in an element: of a field its value, of a list of choices the chosen one. */
export const shownText: PageWork<undefined, string> = (element, { boxesOf, textOf }) => {
  if (element.selectedOptions) return [...element.selectedOptions].map(textOf).join('\n').trim();
  if (!element.matches('textarea,input:not([type=checkbox],[type=radio],[type=password])'))
    return textOf(element);
  if (element.value || !element.matches('[role=combobox],[aria-haspopup=listbox]'))
    return element.value ?? '';
  // The choice often stands beside the place for typing.
  const texts = boxesOf(element).map((box) => textOf(box).trim());
  return texts.find(Boolean) ?? '';
};
