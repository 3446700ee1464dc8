import type { AppPage } from './app-page.ts';
import { inUnits } from './page-source.ts';
import type { ScreenNode } from './screen-node.ts';
import { ServerRefusal } from './server-refusal.ts';

/** Everything that a command may bring along. */
export type CommandBody = {
  capabilities: { alwaysMatch: Record<string, unknown> };
  script: string;
  using: string;
  value: string;
  text: string;
  actions: [{ actions: { type: string; x: number; y: number }[] }];
};
type Command = (app: AppPage, body: CommandBody) => unknown;
type ElementCommand = (app: AppPage, element: ScreenNode, body: CommandBody) => unknown;

const elementKey = 'element-6066-11e4-a52e-4f735466cecf';

/** What a session answers, by method and path. */
export const sessionCommands: Record<string, Command> = {
  'GET /source': (app) => app.source(),
  'GET /screenshot': (app) => app.screenshot(),
  'GET /window/rect': (app) => app.windowRect(),
  'GET /orientation': () => 'PORTRAIT',
  'POST /back': (app) => app.back(),
  'POST /appium/device/activate_app': () => null,
  'POST /execute/sync': (app, { script }) =>
    script === 'mobile: activeAppInfo' ? { bundleId: app.app.appId } : app.app.appId,
  'POST /elements': async (app, { using, value }) =>
    (await app.find(xpathOf(app, using, value))).map((ref) => ({ [elementKey]: ref })),
  'POST /actions': (app, { actions: [finger] }) => {
    const [start, end] = finger.actions.filter(({ type }) => type === 'pointerMove');
    return start && end && app.swipe(start, end);
  },
  'DELETE /actions': () => null,
};

export const elementCommands: Record<string, ElementCommand> = {
  'GET text': (_, { text }) => text,
  'GET displayed': () => true,
  'GET enabled': () => true,
  'GET rect': ({ app }, { bounds }) => inUnits(bounds, app),
  'POST click': (app, element) => app.tap(element),
  'POST value': (app, element, { text }) => app.type(element, text),
};

function xpathOf({ app }: AppPage, using: string, value: string): string {
  const quoted = value.includes('"') ? `'${value}'` : `"${value}"`;
  if (using === 'xpath') return value;
  if (using === 'id') return `//*[@${app.platform === 'ios' ? 'name' : 'resource-id'}=${quoted}]`;
  if (using === 'accessibility id')
    return `//*[@${app.platform === 'ios' ? 'name' : 'content-desc'}=${quoted}]`;
  throw new ServerRefusal(400, 'invalid selector');
}
