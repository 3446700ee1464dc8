/*
 * Draws the sample's phone screens anew: `npx node dev/service/sample/screens/draw.ts`.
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

/** What a run leaves behind is a plain picture of the app, as the phone shows it. */
const phone = await browser.newPage({ viewport: { width: 390, height: 844 } });
await phone.goto(pathToFileURL(join(folder, '../../../devices/screen/app/dalmuri.html')).href);
for (const [shown, ...taps] of [
  ['held-bed', '#start', '#place_0', '#departure_0'],
  ['night-from-seoul', '#done', '#start', '#place_3'],
]) {
  for (const button of taps) await phone.click(button);
  await phone.screenshot({ path: join(folder, `${shown}.png`) });
}

/** The app's icon on the sample phones; not every shell can read other formats. */
await phone.setViewportSize({ width: 256, height: 256 });
await phone.goto(pathToFileURL(join(folder, 'start.html')).href);
await phone.locator('#logo').screenshot({ path: join(folder, '../../../devices/apk/icon.png') });
await browser.close();
