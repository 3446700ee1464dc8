import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openApplication } from '../../e2e/harness/application.ts';
import { startService } from '../service/service.ts';
import { Chromium } from '../shell/chromium/chromium.ts';
import { compare, type Figure } from './figure.ts';

/** The time to a usable login gate against that of the same browser for an empty page. */
export async function measure(): Promise<Figure[]> {
  const service = await startService({ sample: 'empty' });
  const [gate, emptyPage] = await compare(9, () => timeToGate(service), timeToEmptyPage);
  await service.stop();
  return [
    {
      name: `Start to login gate (${gate.toFixed(0)} ms) against an empty page`,
      value: gate / emptyPage,
      limit: 2,
      unit: 'times',
    },
  ];
}

async function timeToGate(service: Awaited<ReturnType<typeof startService>>): Promise<number> {
  const start = Date.now();
  // The page notes the moment itself, so that the watching does not count.
  const pageScript = `new MutationObserver((_changes, observer) => {
    if (!document.querySelector('.vostrel-desktop-login__submit:enabled')) return;
    observer.disconnect();
    window.gateShownAt = Date.now();
  }).observe(document, { childList: true, subtree: true, attributes: true })`;
  const { page, stop } = await openApplication({ service, pageScript });
  const shownAt = await page.waitForFunction(() => (window as { gateShownAt?: number }).gateShownAt);
  const time = Number(await shownAt.jsonValue()) - start;
  await stop();
  return time;
}

async function timeToEmptyPage(): Promise<number> {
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
  rmSync(folder, { recursive: true, force: true });
  return time;
}
