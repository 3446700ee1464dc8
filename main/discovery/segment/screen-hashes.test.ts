import { expect, test } from 'vitest';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { parseUiHierarchy } from '../../devices/hierarchy/parse-ui-hierarchy.ts';
import { hashScreen } from './screen-hashes.ts';

const node = (kind: string, inner = '', attributes = '') =>
  `<node class="${kind}" bounds="[0,0][100,90]" ${attributes}>${inner}</node>`;
const tab = '<node class="Tab" bounds="[0,90][100,100]" text="Trips" resource-id="shop:id/trips"/>';
const rows = (count: number) =>
  '<node class="android.widget.TextView" bounds="[0,0][100,10]" text="Lamp"/>'.repeat(count);

/** What tells a screen's kind beside a bar of tabs whose ids are those of all screens. */
async function keyOf(content: string) {
  const elements = await parseUiHierarchy(`<hierarchy>${content}${tab}</hierarchy>`, 'android');
  const capture = { elements, width: 100, height: 100, screenshotBase64: '' } as unknown as ScreenCapture;
  return hashScreen(capture, { platform: 'android', appPackage: 'shop' }).screenKey;
}

test('a list is of one kind, however long it is', async () => {
  const list = (count: number) =>
    node('android.widget.ListView', rows(count), 'resource-id="android:id/list"');
  const [short, long] = [1, 50].map((count) => keyOf(node('android.view.ViewGroup', list(count))));
  expect(await short).toEqual(expect.any(String));
  expect(await long).toBe(await short);
});

test.each([
  ['Compose before it shows anything', node('androidx.compose.ui.platform.ComposeView')],
  ['Compose', node('androidx.compose.ui.platform.ComposeView', rows(5))],
  ['Flutter', node('android.widget.FrameLayout', node('android.view.View', rows(5)))],
  ['React Native while it loads', node('android.view.ViewGroup', node('android.widget.ProgressBar'))],
  ['React Native', node('android.view.ViewGroup', rows(5), 'resource-id="home"')],
])('a screen that is drawn by %s is of no kind, although its tabs have ids', async (_, content) => {
  expect(await keyOf(content)).toBeUndefined();
});

test('a map is of one kind, whatever places it shows', async () => {
  const map = (places: number) =>
    keyOf(node('android.view.View', node('android.view.View').repeat(places), 'content-desc="Google Map"'));
  expect(await map(0)).toEqual(expect.any(String));
  expect(await map(3)).toBe(await map(0));
});

test('articles in a page are of one kind', async () => {
  const article = (text: string) =>
    keyOf(node('android.webkit.WebView', node('android.view.View', rows(3), `text="${text}"`)));
  expect(await article('Storm')).toEqual(expect.any(String));
  expect(await article('Moon')).toBe(await article('Storm'));
});
