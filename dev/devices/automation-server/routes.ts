import type { CommandName } from '../screen/command-name.ts';

/** The command behind each address of a session, but for the scripts of `POST /execute/sync`. */
export const sessionRoutes: Record<string, CommandName> = {
  'GET /source': 'getPageSource',
  'GET /screenshot': 'getScreenshot',
  'GET /window/rect': 'getWindowRect',
  'GET /orientation': 'getOrientation',
  'POST /back': 'back',
  'POST /appium/device/activate_app': 'activateApp',
  'POST /elements': 'findElements',
  'POST /actions': 'performActions',
  'DELETE /actions': 'releaseActions',
};

export const scripts: Record<string, CommandName> = {
  'mobile: getCurrentPackage': 'getCurrentPackage',
  'mobile: activeAppInfo': 'getActiveAppInfo',
};

export const elementRoutes: Record<string, CommandName> = {
  'GET text': 'getText',
  'GET displayed': 'elementDisplayed',
  'GET enabled': 'elementEnabled',
  'GET rect': 'getElementRect',
  'POST click': 'click',
  'POST value': 'setValue',
};
