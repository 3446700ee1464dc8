import type { AppPage } from './app-page.ts';
import { inUnits, textOf } from './page-source.ts';
import type { ScreenNode } from './screen-node.ts';
import { ServerRefusal } from './server-refusal.ts';

/** Everything that a command may bring along. */
export type CommandBody = {
  using: string;
  value: string;
  text: string;
  actions: [{ actions: { type: string; x: number; y: number }[] }];
};

const elementKey = 'element-6066-11e4-a52e-4f735466cecf';

export const screenCommands = {
  getPageSource: (app: AppPage) => app.source(),
  getScreenshot: async (app: AppPage) => {
    const { isOpen, trail } = await app.readState();
    const isProtected = isOpen && trail.at(-1)?.screen === 'member_card';
    // Only Android refuses the picture.
    if (isProtected && app.app.platform === 'android')
      throw new ServerRefusal(500, 'unable to capture screen');
    return app.screenshot();
  },
  getWindowRect: (app: AppPage) => app.windowRect(),
  getOrientation: () => 'PORTRAIT',
  getCurrentPackage: (app: AppPage) => app.readFront(),
  getActiveAppInfo: async (app: AppPage) => ({ bundleId: await app.readFront() }),
  activateApp: (app: AppPage) => app.activate(),
  back: (app: AppPage) => app.back(),
  findElements: async (app: AppPage, { using, value }: CommandBody) =>
    (await app.find(xpathOf(app, using, value))).map((ref) => ({ [elementKey]: ref })),
  performActions: async (app: AppPage, { actions: [finger] }: CommandBody) => {
    const [start, end] = finger.actions.filter(({ type }) => type === 'pointerMove');
    if (start && end) await app.swipe(start, end);
  },
  releaseActions: () => null,
};

export const elementCommands = {
  getText: (app: AppPage, element: ScreenNode) => textOf(element, app.app),
  elementDisplayed: () => true,
  elementEnabled: () => true,
  getElementRect: (app: AppPage, { bounds }: ScreenNode) => inUnits(bounds, app.app),
  click: (app: AppPage, element: ScreenNode) => app.tap(element),
  setValue: (app: AppPage, element: ScreenNode, { text }: CommandBody) => app.type(element, text),
};

function xpathOf({ app: { platform } }: AppPage, using: string, value: string): string {
  const quoted = value.includes('"') ? `'${value}'` : `"${value}"`;
  if (using === 'xpath') return value;
  if (using === 'id') return `//*[@${platform === 'ios' ? 'name' : 'resource-id'}=${quoted}]`;
  if (using === 'accessibility id') return `//*[@${platform === 'ios' ? 'name' : 'content-desc'}=${quoted}]`;
  throw new ServerRefusal(400, 'invalid selector');
}
