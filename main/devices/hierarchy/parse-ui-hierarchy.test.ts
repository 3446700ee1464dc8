import { expect, test } from 'vitest';
import { parseUiHierarchy } from './parse-ui-hierarchy.ts';
import { assertAndroidSourcePackage, assertIosSourceBundle } from './source-policies.ts';
import { withoutToasts } from './without-toasts.ts';

const screen = (inner: string) => `<?xml version="1.0"?><hierarchy rotation="0">${inner}</hierarchy>`;
const node = (attributes: string, inner = '') =>
  `<node class="android.view.View" bounds="[0,0][9,9]" ${attributes}>${inner}</node>`;

test('lists what can be seen, each with its place and how many share its names', async () => {
  const terms = 'We ask. '.repeat(12_500);
  const source = screen(
    `<a.Frame bounds="[0,0][0,100]"> <!-- no area -->
      <node type="b.Button" bounds="[10,20][110,70]" resource-id="shop:id/buy" content-desc="Buy" text="Buy it"
        clickable="true" enabled="true"/>
      <node class="b.Text" bounds="[-5,80][110,90]" resource-id="shop:id/buy" text="A &amp; B"/>
    </a.Frame>
    <!-- below the fold, but what it holds can be seen -->
    <node bounds="[66,1777][1014,1664]" text="Terms"><node bounds="[0,0][9,9]" text="${terms}"/></node>
    <android.widget.EditText bounds="[0,0][1,1]" text="" scrollable="true"/>`,
  );
  expect(await parseUiHierarchy(source, 'android')).toEqual([
    {
      id: 'element_0',
      className: 'b.Button',
      resourceId: 'shop:id/buy',
      accessibilityId: 'Buy',
      text: 'Buy it',
      bounds: { x: 10, y: 20, width: 100, height: 50 },
      clickable: true,
      enabled: true,
      editable: false,
      scrollable: false,
      xpath: '/*[1]/*[1]/*[1]',
      resourceIdMatches: 2,
      accessibilityIdMatches: 1,
      isAmbiguous: true,
    },
    expect.objectContaining({ text: 'A & B', xpath: '/*[1]/*[1]/*[2]', isAmbiguous: true }),
    expect.objectContaining({ text: terms, xpath: '/*[1]/*[2]/*[1]' }),
    expect.objectContaining({ editable: true, scrollable: true, resourceIdMatches: 0, xpath: '/*[1]/*[3]' }),
  ]);
});

test('reads an iOS screen in its own words', async () => {
  const source = `<AppiumAUT><XCUIElementTypeTable name="plants" label="Plants" x="0" y="1.5" width="10" height="20"
      enabled="true" accessible="true" visible="true">
    <XCUIElementTypeCell x="0" y="0" width="10" height="20" visible="false"/>
    <XCUIElementTypeCell x="0" y="0" width="" height="20"/>
    <XCUIElementTypeCell x="inf" y="inf" width="0" height="0"/>
  </XCUIElementTypeTable></AppiumAUT>`;
  expect(await parseUiHierarchy(source, 'ios')).toMatchObject([
    { accessibilityId: 'plants', text: 'Plants', clickable: true, scrollable: true, bounds: { y: 1.5 } },
  ]);
});

test('on an iPhone a name leads to a button from its title, and to no tab from words elsewhere', async () => {
  const node = (type: string, name: string, isReachable: boolean, inner = '') =>
    `<XCUIElementType${type} name="${name}" accessible="${isReachable}" x="0" y="0" width="9" height="9">${inner}</XCUIElementType${type}>`;
  const title = node('StaticText', 'My trips', false);
  const row = node('Cell', 'My trips, 2 booked', true, title);
  const tab = node('Button', 'My trips', true, title);
  const cell = node('Cell', 'Offers', false, node('StaticText', 'Offers', true));
  const found = await parseUiHierarchy(`<AppiumAUT>${row}${tab}${cell}</AppiumAUT>`, 'ios');
  expect(found.map(({ accessibilityIdMatches }) => accessibilityIdMatches)).toEqual([1, 3, 1, 1, 1, 1]);
});

test.each([
  ['password="TRUE"'],
  ['class="AppSecureTextField"'],
  ['editable="true" content-desc="Search"'],
  ['text="Signed in as mina@example.com"'],
  ['hint="token: abc"'],
  ['editable="true" text="Mina" hint="Name"'],
  ['editable="true" text="Name" hint="Name" showing-hint="false"'],
  ['editable="true" password="true" text="Password" showing-hint="true"'],
  ['text="1234 5678 1234 5678"'],
])('keeps a screen with %s to itself unless that is allowed', async (attributes) => {
  const source = screen(`<node bounds="[0,0][9,9]" ${attributes}/>`);
  await expect(parseUiHierarchy(source, 'android')).rejects.toMatchObject({ code: 'SENSITIVE_SCREEN' });
  expect(await parseUiHierarchy(source, 'android', true)).toHaveLength(1);
});

test.each([
  'text="Search" hint="Search"',
  'text="Suche" hint="" showing-hint="true"',
  'value="Search" label="Search" placeholderValue="Search"',
])('an empty field that shows its hint gives nothing away: %s', async (attributes) => {
  const source = screen(`<node editable="true" bounds="[0,0][9,9]" ${attributes}/>`);
  expect(await parseUiHierarchy(source, 'android')).toHaveLength(1);
});

test.each([
  ['another platform', '<AppiumAUT/>'],
  ['a document type', `<!doctype x>${screen('')}`],
  ['an open end, also behind a password', `${screen(node('password="true"')).slice(0, -3)}`],
  ['the same attribute twice', screen('<node a="1" a="2"/>')],
  ['nothing', ''],
  ['an endless value', screen(`<node text="${'x'.repeat(100_001)}"/>`)],
  ['more than 10,000 nodes', screen('<node/>'.repeat(10_000))],
  ['more than 128 levels', screen('<node>'.repeat(129) + '</node>'.repeat(129))],
  ['more than 2 MiB', screen('').padEnd(2_097_153)],
])('refuses a source with %s', async (_, source) => {
  await expect(parseUiHierarchy(source, 'android')).rejects.toMatchObject({ code: 'INVALID_SOURCE' });
});

test('takes a source that just fits', async () => {
  const deepest = '<node>'.repeat(127) + node('') + '</node>'.repeat(127);
  const source = screen(deepest + '<node/>'.repeat(9871)).padEnd(2_097_152);
  expect(await parseUiHierarchy(source, 'android')).toHaveLength(1);
});

test('tells whether a screen belongs to one app alone', async () => {
  const refusal = { code: 'SESSION_REQUIRED' };
  const own = node('package="shop"');
  await assertAndroidSourcePackage(screen(own), 'shop');
  const toast = '<android.widget.Toast package="system" text="Saved > done"';
  for (const above of [`${toast}/>`, `${toast}></android.widget.Toast>`]) {
    await assertAndroidSourcePackage(screen(own + above), 'shop');
    expect(withoutToasts(screen(above + own))).toBe(screen(own));
  }
  for (const inside of [`<node>${toast}/></node>`, `${toast}>${own}</android.widget.Toast>`]) {
    await expect(assertAndroidSourcePackage(screen(own + inside), 'shop')).rejects.toMatchObject(refusal);
  }
  await expect(
    assertAndroidSourcePackage(screen(own + node('package="keyboard"')), 'shop'),
  ).rejects.toMatchObject(refusal);
  await expect(assertAndroidSourcePackage(screen(node('')), 'shop')).rejects.toMatchObject(refusal);

  const ios = (apps: string) => `<AppiumAUT>${apps}</AppiumAUT>`;
  const unnamed = '<XCUIElementTypeApplication/>';
  await assertIosSourceBundle(ios(unnamed), 'shop');
  await assertIosSourceBundle(ios('<XCUIElementTypeApplication bundleId="shop"/>'), 'shop');
  await expect(assertIosSourceBundle(ios(unnamed + unnamed), 'shop')).rejects.toMatchObject(refusal);
  await expect(
    assertIosSourceBundle(ios('<XCUIElementTypeApplication bundleId="other"/>'), 'shop'),
  ).rejects.toMatchObject(refusal);
});
