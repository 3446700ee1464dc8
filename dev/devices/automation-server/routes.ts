import type { CommandName } from '../screen/command-name.ts';

/** The command behind each address of a session. */
const sessionRoutes: Record<string, CommandName> = {
  'GET /source': 'getPageSource',
  'GET /screenshot': 'getScreenshot',
  'GET /window/rect': 'getWindowRect',
  'GET /orientation': 'getOrientation',
  'GET /alert/text': 'getAlertText',
  'POST /back': 'back',
  'POST /appium/device/activate_app': 'activateApp',
  'POST /elements': 'findElements',
  'POST /appium/settings': 'updateSettings',
  'GET /appium/settings': 'getSettings',
  'POST /actions': 'performActions',
  'DELETE /actions': 'releaseActions',
};

const scripts: Record<string, CommandName> = {
  'mobile: getCurrentPackage': 'getCurrentPackage',
  'mobile: activeAppInfo': 'getActiveAppInfo',
};

const elementRoutes: Record<string, CommandName> = {
  'GET text': 'getText',
  'GET displayed': 'elementDisplayed',
  'GET enabled': 'elementEnabled',
  'GET rect': 'getElementRect',
  'GET attribute': 'getAttribute',
  'POST elements': 'findElementsFromElement',
  'POST click': 'click',
  'POST value': 'setValue',
  'POST clear': 'clear',
};

/** What a request means, by its address within the session; `attribute` is the one that it asks for. */
export function commandOf(method: string, path: string, script: string) {
  const [, element, property, attribute] = /^\/element\/([^/]+)\/(\w+)(?:\/([\w-]+))?$/.exec(path) ?? [];
  const routed = element ? elementRoutes[`${method} ${property}`] : sessionRoutes[`${method} ${path}`];
  return { name: path === '/execute/sync' ? scripts[script] : routed, element, attribute };
}
