import { findChromium } from '../shell/chromium/find-chromium.ts';

/** Has web tests run in the browser that development runs on; a packaged application knows only Google Chrome. */
export function webRunBrowser(): NodeJS.ProcessEnv {
  const browser = findChromium();
  return browser ? { VOSTREL_WEB_BROWSER: browser } : {};
}
