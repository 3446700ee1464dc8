import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Chromium } from '../shell/chromium/chromium.ts';
import { removeFolder } from '../test/remove-folder.ts';

const rounds = 5;
const usualMs = 200;

/**
 * How many times longer this machine takes now than the one that limits in milliseconds are meant for, on which the
 * browser opens an empty page in 200 ms.
 */
export async function measureSlowness(): Promise<number> {
  let shortest = Infinity;
  for (let round = 0; round < rounds; round += 1) shortest = Math.min(shortest, await timeToEmptyPage());
  return shortest / usualMs;
}

export async function timeToEmptyPage(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const start = performance.now();
  const chromium = new Chromium(
    { folder, headless: true, locale: 'en-US', switches: [], isDriven: true },
    () => {},
  );
  const { session } = await chromium.openPage('data:text/html,<title>Empty</title>');
  const loaded = new Promise<void>((resolve) => session.once('Page.loadEventFired', () => resolve()));
  void session.send('Page.enable');
  void session.send('Runtime.runIfWaitingForDebugger');
  await loaded;
  const time = performance.now() - start;
  await chromium.close();
  removeFolder(folder);
  return time;
}
