import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { ordinaryTraits } from './app-traits.ts';
import type { ScreenNode } from './screen-node.ts';
import { describeComposable } from './toolkits/compose.ts';
import { describeWidget } from './toolkits/flutter.ts';
import { describeReactElement } from './toolkits/react-native.ts';
import { describeIosElement } from './toolkits/uikit.ts';
import { describeView } from './toolkits/views.ts';
import { type AppOnScreen, inUnits, type Toolkit, type UiNode } from './ui-node.ts';

const toolkits = {
  views: describeView,
  uikit: describeView,
  compose: describeComposable,
  'react-native': describeReactElement,
  flutter: describeWidget,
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

/** Describes a screen as the platform's own driver does. */
export function describeScreen(screen: ScreenNode, sampleApp: AppOnScreen): UiNode {
  const { platform } = sampleApp;
  const traits = screen.owner ? ordinaryTraits : sampleApp.traits;
  const app = { ...sampleApp, appId: frontAppOf(screen, sampleApp), traits };
  const toolkit: Toolkit = platform === 'ios' ? describeIosElement : toolkits[traits.madeWith];
  const describe = (node: ScreenNode): UiNode => {
    const bars = traits.listsBarsFirst ? node.children.filter(({ isOver }) => isOver) : [];
    const inOrder = [...bars, ...node.children.filter((child) => !bars.includes(child))];
    const described = toolkit(node, app, inOrder.map(describe));
    if (platform === 'android' && node.kind === 'list') described.children.push(nodeBelowFold(node, app));
    return described;
  };
  return describe(screen);
}

/** The page source; the driver of an iPhone adds its root to what it answers, and never searches with it. */
export function pageSource(screen: UiNode, { platform }: AppOnScreen): string {
  if (platform === 'ios') return write(`<AppiumAUT>${elementSource(screen)}</AppiumAUT>`);
  return write(`<hierarchy>${elementSource(screen)}${toastSource(screen.of)}</hierarchy>`);
}

/** What is searched through; `ref` finds an element again. */
export function searchedSource(scope: UiNode, screen: UiNode, { platform }: AppOnScreen): string {
  const source = elementSource(scope, true);
  return write(platform === 'android' && scope === screen ? `<hierarchy>${source}</hierarchy>` : source);
}

const write = (root: string) => `<?xml version="1.0" encoding="UTF-8"?>${root}`;

function elementSource({ ref, type, attributes, children }: UiNode, isMarked = false): string {
  const all = isMarked && ref ? { ...attributes, ref } : attributes;
  const written = Object.entries(all).map(([key, value]) => ` ${key}="${encode(String(value))}"`);
  const inner = children.map((child) => elementSource(child, isMarked));
  return `<${type}${written.join('')}>${inner.join('')}</${type}>`;
}

/** Android's driver adds a toast to the screen that it was seen above. */
const toastSource = ({ toast }: ScreenNode) =>
  toast
    ? `<android.widget.Toast package="com.android.settings" class="android.widget.Toast" text="${encode(toast)}"/>`
    : '';

const termsOfUse = 'Whoever books a bed keeps it for the night. '.repeat(400);

/** Android also tells of what comes next in a list, with its end above its beginning, and however long its text is. */
function nodeBelowFold(list: ScreenNode, app: AppOnScreen): UiNode {
  const { x, y, width, height } = inUnits(list.bounds, app);
  const end = y + height;
  const type = 'android.widget.TextView';
  const bounds = `[${x},${end + 113}][${x + width},${end}]`;
  const attributes = { package: app.appId, class: type, text: termsOfUse, bounds };
  return { of: list, type, attributes, children: [] };
}

const encode = (text: string) => text.replace(/[&<>"\n]/g, (character) => `&#${character.charCodeAt(0)};`);
