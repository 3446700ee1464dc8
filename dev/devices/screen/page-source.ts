import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { ScreenNode } from './screen-node.ts';

export type AppOnScreen = { platform: MobilePlatform; appId: string };

const androidClasses = {
  screen: 'android.widget.FrameLayout',
  list: 'android.widget.ScrollView',
  group: 'android.view.ViewGroup',
  text: 'android.widget.TextView',
  button: 'android.widget.Button',
  input: 'android.widget.EditText',
};
const iosTypes = {
  screen: 'XCUIElementTypeApplication',
  list: 'XCUIElementTypeScrollView',
  group: 'XCUIElementTypeOther',
  text: 'XCUIElementTypeStaticText',
  button: 'XCUIElementTypeButton',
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
    return `<${name}${written.join('')}>${node.children.map(write).join('')}</${name}>`;
  };
  const root = app.platform === 'ios' ? 'AppiumAUT' : 'hierarchy';
  return `<?xml version="1.0" encoding="UTF-8"?><${root}>${write(screen)}</${root}>`;
}

function androidNode({ kind, id, label, text, hint, isSecret, bounds }: ScreenNode, app: AppOnScreen) {
  const name = androidClasses[kind];
  const { x, y, width, height } = inUnits(bounds, app);
  const attributes = {
    package: app.appId,
    class: name,
    text,
    'resource-id': id && `${app.appId}:id/${id}`,
    'content-desc': label,
    ...(hint && { hint }),
    clickable: kind === 'button' || kind === 'input',
    enabled: true,
    scrollable: kind === 'list',
    password: isSecret,
    bounds: `[${x},${y}][${x + width},${y + height}]`,
  };
  return { name, attributes };
}

function iosNode({ kind, id, label, text, isSecret, bounds }: ScreenNode, { appId }: AppOnScreen) {
  const type = isSecret ? 'XCUIElementTypeSecureTextField' : iosTypes[kind];
  const attributes = {
    type,
    name: id || label || text,
    [kind === 'input' ? 'value' : 'label']: text || label,
    enabled: true,
    visible: true,
    accessible: kind === 'button' || kind === 'input',
    ...bounds,
    ...(kind === 'screen' && { bundleId: appId }),
  };
  return { name: type, attributes };
}

const encode = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
