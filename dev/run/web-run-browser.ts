import { findWebRunBrowser } from '../shell/chromium/find-web-run-browser.ts';

/** Has web tests run in the browser that development runs on; a packaged application knows only Google Chrome. */
export function webRunBrowser(): NodeJS.ProcessEnv {
  const browser = findWebRunBrowser();
  return browser ? { VOSTREL_WEB_BROWSER: browser } : {};
}
