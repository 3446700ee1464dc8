import { readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromium } from '../shell/chromium/find-chromium.ts';

const root = resolve(import.meta.dirname, '../..');

/** Where the two drawings are used, and how large; run this after changing one. */
const pictures = [
  { drawing: 'icon.svg', size: 1024, file: 'build/icons/icon.png' },
  { drawing: 'icon.svg', size: 128, file: 'renderer/shell/login-logo@2x.png' },
  { drawing: 'icon.svg', size: 64, file: 'renderer/shell/login-logo.png' },
  { drawing: 'icon.svg', size: 32, file: 'renderer/icon.png' },
  // Bolder and without a margin, as it is shown at 18 pixels; this is four times as much.
  { drawing: 'tray.svg', size: 72, file: 'build/icons/tray.png' },
  // macOS draws its menu bar's icons itself, from the shape alone; the names tell it so.
  { drawing: 'tray-template.svg', size: 18, file: 'build/icons/trayTemplate.png' },
  { drawing: 'tray-template.svg', size: 36, file: 'build/icons/trayTemplate@2x.png' },
];

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const { drawing, size, file } of pictures) {
  const svg = readFileSync(join(root, 'build/icons', drawing), 'utf8');
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${svg}`);
  await page.screenshot({ path: join(root, file), omitBackground: true });
}
await browser.close();
