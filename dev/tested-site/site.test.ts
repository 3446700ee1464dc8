import { chromium } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { findChromium } from '../shell/chromium/find-chromium.ts';
import { startTestedSite } from './site.ts';
import { type Misdeed, unrulyPages } from './unruly-pages.ts';

/** What each page leaves behind when nobody holds it back: something that arrived, or something that opened. */
const traces: Record<Misdeed, string> = {
  redirect: 'GET /redirect',
  form: 'POST /form',
  frame: 'GET /frame',
  request: 'POST /request',
  socket: 'socket /socket',
  worker: 'worker',
  peer: 'peer',
  download: 'download',
  popup: 'popup',
  dialog: 'dialog',
  telltale: 'GET /heard?a%20secret',
};

test('a browser that nobody guards falls for every unruly page', async () => {
  const site = await startTestedSite();
  const browser = await chromium.launch({ executablePath: findChromium() });
  onTestFinished(() => Promise.all([browser.close(), site.stop()]).then(() => {}));
  const context = await browser.newContext();
  const opened = new Set<string>();
  context.on('serviceworker', () => opened.add('worker'));
  await context.exposeFunction('noticePeer', () => opened.add('peer'));
  await context.addInitScript(`RTCPeerConnection.prototype.createDataChannel = noticePeer`);

  const visit = async (misdeed: Misdeed) => {
    const page = await context.newPage();
    page.on('download', () => opened.add('download'));
    page.on('popup', () => opened.add('popup'));
    page.on('dialog', (dialog) => {
      opened.add('dialog');
      return dialog.dismiss();
    });
    await page.goto(`${site.origin}/unruly/${misdeed}`);
    if (misdeed === 'telltale') await page.getByLabel('Password').fill('a secret');
    await page.getByRole('button', { name: 'Go on' }).click();
  };
  await Promise.all(unrulyPages.map(visit));
  const expected = Object.values(traces).sort();
  await expect.poll(() => [...new Set([...opened, ...site.strays])].sort()).toEqual(expected);
});
