/*
 * Turns a browser choice into the real path of an executable file. A given path is the sole
 * candidate; otherwise the platform's usual places are tried in order and the first that passes
 * wins. A candidate's failure only moves the search on, so the caller sees a single error once
 * none is left.
 */
import { constants } from 'node:fs';
import { access, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { LocalWebBoundaryError } from '../../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { BrowserChoice } from '../browser-launch-request.ts';

const macBinary = 'Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

function usualPlaces(platform: NodeJS.Platform, home: string): string[] {
  if (platform === 'darwin') return [`/${macBinary}`, join(home, macBinary)];
  if (platform === 'linux')
    return ['/opt/google/chrome/chrome', '/usr/bin/google-chrome-stable', '/usr/bin/google-chrome'];
  return [];
}

/** The browser's own start script looks for tools that the browser must not find. */
const besideStartScript = (path: string) =>
  basename(path) === 'google-chrome' ? join(dirname(path), 'chrome') : path;

/** The program itself, whatever links lead to it. */
export async function findChromeExecutable(
  browser: BrowserChoice,
  platform: NodeJS.Platform = process.platform,
  home = homedir(),
): Promise<string> {
  const candidates = 'executablePath' in browser ? [browser.executablePath] : usualPlaces(platform, home);
  for (const candidate of candidates) {
    try {
      // Links go first: /usr/bin/google-chrome leading to /opt/google/chrome/google-chrome ends as
      // /opt/google/chrome/chrome.
      const path = besideStartScript(await realpath(candidate));
      await access(path, constants.X_OK);
      // Folders can pass the X_OK check as well.
      if ((await stat(path)).isFile()) return path;
    } catch {
      // The next place may have it.
    }
  }
  throw new LocalWebBoundaryError('BROWSER_UNAVAILABLE');
}
