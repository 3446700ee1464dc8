import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { ScreenNode } from './screen-node.ts';

export type AppOnScreen = { platform: MobilePlatform; appId: string };

const androidClasses = {
  screen: 'android.widget.FrameLayout',
  list: 'android.widget.ScrollView',
  group: 'android.view.ViewGroup',
  text: 'android.widget.TextView',
  button: 'android.widget.Button',
  row: 'android.view.ViewGroup',
  switch: 'android.widget.Switch',
  input: 'android.widget.EditText',
};
const iosTypes = {
  screen: 'XCUIElementTypeApplication',
  list: 'XCUIElementTypeScrollView',
  group: 'XCUIElementTypeOther',
  text: 'XCUIElementTypeStaticText',
  button: 'XCUIElementTypeButton',
  row: 'XCUIElementTypeCell',
  switch: 'XCUIElementTypeSwitch',
  input: 'XCUIElementTypeTextField',
};

/** Who else may be in front, as each platform names it. */
const otherApps: Record<MobilePlatform, Record<string, string>> = {
  android: {
    browser: 'com.android.chrome',
    permission: 'com.google.android.permissioncontroller',
    launcher: 'com.google.android.apps.nexuslauncher',
  },
  ios: {
    browser: 'com.apple.mobilesafari',
    permission: 'com.apple.springboard',
    launcher: 'com.apple.springboard',
  },
};

export function frontAppOf({ owner = '' }: ScreenNode, { platform, appId }: AppOnScreen): string {
  return otherApps[platform][owner] ?? appId;
}

/** Android measures in pixels, of which a point has two on this phone, and iOS in points. */
const unitsPerPoint = { android: 2, ios: 1 };

export function inUnits({ x, y, width, height }: ScreenNode['bounds'], { platform }: AppOnScreen) {
  const scale = unitsPerPoint[platform];
  return { x: x * scale, y: y * scale, width: width * scale, height: height * scale };
}

/** Writes a screen as the platform's own driver does; `marked` adds what finds an element again in the page. */
export function pageSource(screen: ScreenNode, { platform, appId }: AppOnScreen, marked = false): string {
  const app = { platform, appId: frontAppOf(screen, { platform, appId }) };
  const write = (node: ScreenNode): string => {
    const { name, attributes } = app.platform === 'ios' ? iosNode(node, app) : androidNode(node, app);
    const all = marked ? { ...attributes, ref: node.ref } : attributes;
    const written = Object.entries(all).map(([key, value]) => ` ${key}="${encode(String(value))}"`);
    const below = app.platform === 'android' && node.kind === 'list' ? nodeBelowFold(node, app) : '';
    return `<${name}${written.join('')}>${node.children.map(write).join('')}${below}</${name}>`;
  };
  const root = app.platform === 'ios' ? 'AppiumAUT' : 'hierarchy';
  const toast = app.platform === 'android' && screen.toast ? toastNode(screen.toast) : '';
  return `<?xml version="1.0" encoding="UTF-8"?><${root}>${write(screen)}${toast}</${root}>`;
}

/** Android's driver adds a toast to the screen that it was seen above. */
const toastNode = (text: string) =>
  `<android.widget.Toast package="com.android.settings" class="android.widget.Toast" text="${encode(text)}"/>`;

const termsOfUse = 'Whoever books a bed keeps it for the night. '.repeat(400);

/** Android also tells of what comes next in a list, with its end above its beginning, and however long its text is. */
function nodeBelowFold({ bounds }: ScreenNode, app: AppOnScreen): string {
  const { x, y, width, height } = inUnits(bounds, app);
  const end = y + height;
  const name = androidClasses.text;
  return `<${name} package="${app.appId}" class="${name}" text="${termsOfUse}" bounds="[${x},${end + 113}][${x + width},${end}]"/>`;
}

/** What the driver answers when it is asked for an element's text. */
export function textOf({ kind, text, label, hint, isOn }: ScreenNode, { platform }: AppOnScreen): string {
  if (kind === 'input') return text || hint;
  if (platform === 'ios' && stateOf(kind, isOn)) return stateOf(kind, isOn);
  return platform === 'ios' ? text || label : text;
}

/** On iOS a switch has its state for a value, and so has a button while it is selected. */
function stateOf(kind: ScreenNode['kind'], isOn: boolean | null): string {
  if (isOn) return '1';
  return kind === 'switch' ? '0' : '';
}

function androidNode(node: ScreenNode, app: AppOnScreen) {
  const { kind, id, label, text, hint, isSecret, isOn, bounds } = node;
  const name = androidClasses[kind];
  const { x, y, width, height } = inUnits(bounds, app);
  const attributes = {
    package: app.appId,
    class: name,
    text: text || hint,
    'resource-id': id && `${app.appId}:id/${id}`,
    'content-desc': label,
    ...(hint && { hint, 'showing-hint': !text }),
    ...(isOn !== null && { checked: isOn }),
    clickable: canBeTapped(kind),
    enabled: true,
    scrollable: kind === 'list',
    password: isSecret,
    bounds: `[${x},${y}][${x + width},${y + height}]`,
  };
  return { name, attributes };
}

function iosNode(node: ScreenNode, { appId }: AppOnScreen) {
  const { kind, id, label, hint, isSecret, isOn, bounds } = node;
  const text = kind === 'row' ? wordsIn(node) : node.text;
  const type = isSecret ? 'XCUIElementTypeSecureTextField' : iosTypes[kind];
  const attributes = {
    type,
    name: id || label || text,
    ...(kind === 'input' ? { value: text || hint, label } : { label: text || label }),
    ...(hint && { placeholderValue: hint }),
    ...(stateOf(kind, isOn) && { value: stateOf(kind, isOn) }),
    enabled: true,
    visible: true,
    accessible: canBeTapped(kind),
    ...bounds,
    ...(kind === 'screen' && { bundleId: appId }),
  };
  return { name: type, attributes };
}

/** An iPhone calls a row by everything in it. */
const wordsIn = ({ children }: ScreenNode) => children.map(({ text }) => text).join(', ');

const canBeTapped = (kind: ScreenNode['kind']) => ['button', 'row', 'switch', 'input'].includes(kind);

const encode = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
