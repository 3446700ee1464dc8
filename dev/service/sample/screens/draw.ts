/*
 * Draws the sample's phone screens anew: `node dev/service/sample/screens/draw.ts`.
 * Each section and figure of the pages becomes one picture under its id.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from 'playwright-core';
import { findChromium } from '../../../shell/chromium/find-chromium.ts';

const folder = import.meta.dirname;
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--disable-quic'],
});
const page = await browser.newPage({ viewport: { width: 1660, height: 2700 } });
const session = await page.context().newCDPSession(page);

for (const sheet of ['start', 'booking', 'journey']) {
  await page.goto(pathToFileURL(join(folder, `${sheet}.html`)).href);
  for (const drawing of await page.locator('section, figure').all()) {
    const box = await drawing.boundingBox();
    if (!box) continue;
    const clip = { ...box, scale: 1.5 };
    const { data } = await session.send('Page.captureScreenshot', { format: 'webp', quality: 70, clip });
    writeFileSync(join(folder, `${await drawing.getAttribute('id')}.webp`), data, 'base64');
  }
}
await browser.close();
