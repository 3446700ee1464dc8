import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const places = {
  darwin: [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ],
  win32: [
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe',
  ],
};

/** Finds the browser that development runs on: `CHROMIUM_PATH`, else the first one this machine has. */
export function findChromium(): string | undefined {
  const usual = process.platform in places ? places[process.platform as keyof typeof places] : [];
  return [process.env.CHROMIUM_PATH, ...onPath(names), ...usual].find((path) => path && isExecutable(path));
}

/**
 * What tests look at pages with: the browser without its own windows starts with half the work. Not every machine has
 * it, and a browser that was named comes first.
 */
export function findTestBrowser(): string | undefined {
  const headless = process.env.CHROMIUM_PATH
    ? undefined
    : onPath(['chromium-headless-shell']).find(isExecutable);
  return headless ?? findChromium();
}

function onPath(programs: string[]): string[] {
  const { PATH = '' } = process.env;
  return PATH.split(delimiter).flatMap((folder) => programs.map((name) => join(folder, name)));
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
