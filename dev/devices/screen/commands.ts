import type { AppPage } from './app-page.ts';
import { xpathOf } from './locators.ts';
import { ServerRefusal } from './server-refusal.ts';
import { inUnits, type UiNode } from './ui-node.ts';

/** Everything that a command may bring along. */
export type CommandBody = {
  using: string;
  value: string;
  text: string;
  /** Of the attribute that is asked for. */
  name: string;
  settings: Record<string, unknown>;
  actions: [{ actions: { type: string; x: number; y: number }[] }];
};

/** Android's driver writes them into the page source, and refuses whoever asks an element for them. */
const sourceOnly = new Set(['showing-hint', 'actions']);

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
  // Also of a question that no search finds.
  getAlertText: async (app: AppPage) => {
    const text = await app.readQuestion();
    if (!text) throw new ServerRefusal(404, 'no such alert');
    return text;
  },
  activateApp: (app: AppPage) => app.activate(),
  back: (app: AppPage) => app.back(),
  findElements: (app: AppPage, body: CommandBody) => find(app, body),
  performActions: async (app: AppPage, { actions: [finger] }: CommandBody) => {
    const [start, end] = finger.actions.filter(({ type }) => type === 'pointerMove');
    if (start && end) await app.swipe(start, end);
  },
  releaseActions: () => null,
  updateSettings: (app: AppPage, { settings }: CommandBody) => void Object.assign(app.settings, settings),
  getSettings: (app: AppPage) => app.settings,
};

export const elementCommands = {
  getText: ({ app, lostTexts }: AppPage, { of, attributes: { text, value, label } }: UiNode) =>
    app.platform === 'ios' ? value || label || '' : (lostTexts.get(of.ref) ?? text),
  getAttribute: ({ app }: AppPage, { attributes, unlisted }: UiNode, { name }: CommandBody) => {
    const value = { ...unlisted, ...attributes }[name];
    const told = value === undefined || value === '' ? null : String(value);
    if (app.platform === 'ios') return told;
    if (sourceOnly.has(name) || (value === undefined && name !== 'hint'))
      throw new ServerRefusal(400, 'invalid argument');
    // Its driver makes a text of whatever it hears, also of nothing.
    return name === 'text' ? value : String(told);
  },
  elementDisplayed: () => true,
  elementEnabled: () => true,
  getElementRect: ({ app }: AppPage, { of: { bounds } }: UiNode) => inUnits(bounds, app),
  findElementsFromElement: (app: AppPage, element: UiNode, body: CommandBody) => find(app, body, element),
  click: (app: AppPage, { of }: UiNode) => app.tap(of),
  setValue: async (app: AppPage, { of, losesText }: UiNode, { text }: CommandBody) => {
    if (losesText) app.lostTexts.set(of.ref, text);
    else await app.type(of, text);
  },
  clear: async (app: AppPage, { of, losesText }: UiNode) => {
    if (of.kind !== 'input') throw new ServerRefusal(400, 'invalid element state');
    if (losesText) app.lostTexts.set(of.ref, '');
    else await app.clear(of);
  },
};

async function find(app: AppPage, { using, value }: CommandBody, scope?: UiNode) {
  return (await app.find(xpathOf(app.app, using, value), scope)).map((ref) => ({ [elementKey]: ref }));
}
