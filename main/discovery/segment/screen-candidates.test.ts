import { expect, test } from 'vitest';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { parseUiHierarchy } from '../../devices/hierarchy/parse-ui-hierarchy.ts';
import { listCandidates } from './screen-candidates.ts';

const node = (kind: string, [top, bottom]: [number, number], attributes: string, ...inner: string[]) =>
  `<node class="${kind}" bounds="[0,${top}][100,${bottom}]" enabled="true" ${attributes}>${inner.join('')}</node>`;
const words = (text: string) => node('Text', [0, 10], `text="${text}"`);
const row = (...inner: string[]) => node('Row', [0, 100], 'clickable="true"', ...inner);
const rowAt = (place: [number, number], ...inner: string[]) =>
  node('Row', place, 'clickable="true"', ...inner);
const button = (text: string, place: [number, number]) =>
  node('Button', place, 'clickable="true"', words(text));

const captureOf = (elements: UiElement[]) =>
  ({ elements, originX: 0, originY: 0, width: 100, height: 100 }) as ScreenCapture;

async function offered(...nodes: string[]) {
  const elements = await parseUiHierarchy(`<hierarchy>${nodes.join('')}</hierarchy>`, 'android');
  return listCandidates(captureOf(elements), { platform: 'android', appPackage: 'shop' }).map(
    ({ text }) => text,
  );
}

test.each([
  [
    'is called by the words inside',
    [row(words('Lamp'), node('Group', [0, 50], '', words('20 €')))],
    ['Lamp 20 €'],
  ],
  ['is left alone when a word inside is risky', [row(words('Lamp'), words('Delete'))], []],
  [
    'leaves its words to another thing to tap inside',
    [row(words('Lamp'), button('Rate', [60, 90]), button('Delete', [90, 100]))],
    ['Lamp', 'Rate'],
  ],
  ['is not offered when another takes its middle', [row(words('Lamp'), button('Rate', [40, 60]))], ['Rate']],
  [
    'without any words is not offered, and of those that say the same two are',
    [
      rowAt([0, 10]),
      rowAt([10, 20], words('Lamp')),
      ...[20, 30, 40].map((top) => rowAt([top, top + 10], words('Chair'))),
      rowAt([50, 60], words('Table')),
    ],
    ['Lamp', 'Chair', 'Chair', 'Table'],
  ],
  [
    'is left alone when its name for testers stands over risky words',
    [node('Button', [0, 10], 'clickable="true" content-desc="btn_primary"', words('Delete account'))],
    [],
  ],
  [
    'is not offered below what is risky or says nothing, wherever that stands',
    [
      button('Pay', [15, 25]),
      rowAt([10, 30], words('Lamp')),
      rowAt([30, 50], words('Chair')),
      rowAt([35, 45]),
      rowAt([50, 70], words('Table')),
    ],
    ['Table'],
  ],
  [
    'is not offered below a later one of any kind, but above an earlier one',
    [rowAt([10, 30], words('Lamp')), rowAt([5, 35], words('Chair'))],
    ['Chair'],
  ],
  [
    'is offered above what fills the screen behind it, but not below that',
    [rowAt([0, 20], words('Lamp')), row(), rowAt([50, 70], words('By price')), button('Pay', [80, 90])],
    ['By price'],
  ],
  [
    'is offered beside a page that takes taps as a whole',
    [row(button('Map', [40, 60])), rowAt([70, 80], words('By price'))],
    ['Map', 'By price'],
  ],
  [
    'is left alone where what fills the screen says something risky',
    [row(words('Pay')), rowAt([50, 70], words('Chair'))],
    [],
  ],
  [
    'is left alone while the screen loads',
    [row(node('ProgressBar', [40, 60], '')), rowAt([70, 80], words('Chair'))],
    [],
  ],
])('a row to tap %s', async (_, nodes, texts) => {
  expect(await offered(...nodes)).toEqual(texts);
});

test('a list keeps its own name, whatever stands in it, and one without a name is scrolled all the same', async () => {
  const list = 'clickable="true" scrollable="true" resource-id="shop:id/orders"';
  expect(await offered(node('List', [0, 100], list, words('Delete')))).toEqual(['orders']);
  expect(await offered(node('List', [0, 100], 'scrollable="true"', words('Delete')))).toEqual([
    'Scroll content',
  ]);
});

test('a list that takes taps, too, is scrolled by its place, but not tapped where risky words stand on it', async () => {
  const source = `<hierarchy>${node('List', [0, 100], 'clickable="true" scrollable="true"', words('Delete'))}</hierarchy>`;
  const elements = await parseUiHierarchy(source, 'android');
  const [list] = listCandidates(captureOf(elements), { platform: 'android', appPackage: 'shop' });
  expect(list?.allowedActions).toEqual(['SCROLL']);
});

test('a cell of an iPhone is tapped by one of its texts, which stands for all of them', async () => {
  const at = (top: number) => `x="0" y="${top}" width="100" height="10" enabled="true" visible="true"`;
  const text = (name: string, top: number) =>
    `<XCUIElementTypeStaticText name="${name}" label="${name}" accessible="true" ${at(top)}/>`;
  const cell = (top: number, ...inner: string[]) =>
    `<XCUIElementTypeCell accessible="false" ${at(top)}>${inner.join('')}</XCUIElementTypeCell>`;
  const cells = [
    cell(0, text('Orders', 0), text('Details', 0)),
    cell(20, text('Details', 20), text('Addresses', 20)),
    cell(40, text('With all trips', 40), text('Delete account', 40)),
    cell(60, cell(60, text('Lamp', 60)), cell(70, text('Chair', 70)), cell(80, text('Buy a desk', 80))),
  ];
  const elements = await parseUiHierarchy(`<AppiumAUT>${cells.join('')}</AppiumAUT>`, 'ios');
  const found = listCandidates(captureOf(elements), { platform: 'ios', appPackage: 'shop' });
  expect(found.map(({ text }) => text)).toEqual(['Orders Details', 'Details Addresses', 'Lamp', 'Chair']);
});
