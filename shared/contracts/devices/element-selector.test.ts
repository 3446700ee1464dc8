import { expect, test } from 'vitest';
import { selectorOf } from './element-selector.ts';
import type { UiElement } from './screen-capture.ts';

const view = (xpath: string, more: Partial<UiElement> = {}) =>
  ({ className: 'View', xpath, clickable: false, editable: false, ...more }) as UiElement;
const row = { clickable: true };

/** As newer apps describe themselves: rows and buttons hold their words inside, beside elements that say nothing. */
const screen = [
  view('/*[1]'),
  view('/*[1]/*[1]', row),
  view('/*[1]/*[1]/*[1]', { text: 'Orders' }),
  view('/*[1]/*[1]/*[2]', { text: 'Details' }),
  view('/*[1]/*[2]', row),
  view('/*[1]/*[2]/*[1]', { text: 'Details' }),
  view('/*[1]/*[2]/*[2]', row),
  view('/*[1]/*[2]/*[2]/*[1]', { accessibilityId: 'Menu', accessibilityIdMatches: 1 }),
  view('/*[1]/*[2]/*[2]/*[2]', { className: 'Button' }),
  view('/*[1]/*[3]', { ...row, editable: true }),
  view('/*[1]/*[4]', { text: 'Emma\'s "Inn"', resourceId: 'row', resourceIdMatches: 2 }),
  view('/*[1]/*[5]', {
    resourceId: 'row',
    resourceIdMatches: 2,
    accessibilityId: 'Fern',
    accessibilityIdMatches: 1,
  }),
];

test.each([
  ['a row by the first text in it that no other has', '/*[1]/*[1]', `//*[@text='Orders']`],
  ['no text that stands elsewhere too', '/*[1]/*[1]/*[2]', undefined],
  ['no row by what another button in it says', '/*[1]/*[2]', undefined],
  ['a button by its picture', '/*[1]/*[2]/*[2]', 'Menu'],
  ['what lies above a button as that', '/*[1]/*[2]/*[2]/*[2]', 'Menu'],
  ['no field by the words around it', '/*[1]/*[3]', undefined],
  ['both kinds of quotation marks', '/*[1]/*[4]', `//*[@text=concat('Emma', "'", 's "Inn"')]`],
  ['an id of its own before all else', '/*[1]/*[5]', 'Fern'],
  ['never the whole screen', '/*[1]', undefined],
])('names %s', (_, xpath, value) => {
  const element = screen.find((other) => other.xpath === xpath) as UiElement;
  expect(selectorOf(element, screen)?.value).toBe(value);
});
