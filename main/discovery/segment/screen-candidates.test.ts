import { expect, test } from 'vitest';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { parseUiHierarchy } from '../../devices/hierarchy/parse-ui-hierarchy.ts';
import { listCandidates } from './screen-candidates.ts';

const node = (kind: string, [top, bottom]: [number, number], attributes: string, ...inner: string[]) =>
  `<node class="${kind}" bounds="[0,${top}][100,${bottom}]" enabled="true" ${attributes}>${inner.join('')}</node>`;
const words = (text: string) => node('Text', [0, 10], `text="${text}"`);
const row = (...inner: string[]) => node('Row', [0, 100], 'clickable="true"', ...inner);
const button = (text: string, place: [number, number]) =>
  node('Button', place, 'clickable="true"', words(text));

async function offered(...nodes: string[]) {
  const elements = await parseUiHierarchy(`<hierarchy>${nodes.join('')}</hierarchy>`, 'android');
  const capture = { elements, originX: 0, originY: 0, width: 100, height: 100 } as ScreenCapture;
  return listCandidates(capture, { platform: 'android', appPackage: 'shop' }).map(({ text }) => text);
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
    [row(words('Lamp'), button('Buy', [60, 90]), button('Delete', [90, 100]))],
    ['Lamp', 'Buy'],
  ],
  ['is not offered when another takes its middle', [row(words('Lamp'), button('Buy', [40, 60]))], ['Buy']],
  [
    'without any words is not offered, nor in place of others',
    [row(), row(), row(words('Lamp')), row(words('Chair')), row(words('Table'))],
    ['Lamp', 'Chair'],
  ],
])('a row to tap %s', async (_, nodes, texts) => {
  expect(await offered(...nodes)).toEqual(texts);
});

test('a list keeps its own name, whatever stands in it', async () => {
  const list = 'clickable="true" scrollable="true" resource-id="shop:id/orders"';
  expect(await offered(node('List', [0, 100], list, words('Delete')))).toEqual(['orders']);
});
