/*
 * Measures a mirrored phone from inside the page. One watcher notes how long each new picture
 * takes from its reply to the screen, another notes the times of the frames. Both are set up once
 * the mirror shows a picture and before the phone is touched, and both are read when pictures have
 * come in for a while.
 */
import type { Page } from 'playwright-core';
import { allowWork } from '../../e2e/devices/device-work.fixture.ts';
import { openApplication } from '../../e2e/harness/application.ts';
import { pixel } from '../devices/sample-phones.ts';
import type { Figure } from './figure.ts';
import { watchFrames } from './frame-times.ts';

/** How soon a phone's new picture shows in the window, and whether the window stays smooth beside it. */
export async function measure(): Promise<Figure[]> {
  const { page, devices, stop } = await openApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  await mirrorPhone(page);
  // The list stays in the page and goes on growing; each `jsonValue` brings over a copy of what it
  // holds by then.
  const delays = await page.evaluateHandle(watchPictures);
  const slowestFrames = await watchFrames(page);
  devices.phones.inHand(pixel.serial).touch({ tap: 'start' });
  // Waits for the first new picture, then a second longer, so that the frames beside later ones
  // count too.
  while ((await delays.jsonValue()).length === 0) await page.waitForTimeout(100);
  await page.waitForTimeout(1000);
  const delay = Math.max(...(await delays.jsonValue()));
  const frame = await slowestFrames();
  await stop();
  return [
    { name: "A phone's new picture shows after its reply within", value: delay, limit: 100, unit: 'ms' },
    { name: 'Mean frame of the slowest half second beside it', value: frame, limit: 34, unit: 'ms/frame' },
  ];
}

async function mirrorPhone(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Add design' }).click();
  await page.getByRole('menuitem', { name: 'Register by running the app' }).click();
  const dialog = page.getByRole('dialog', { name: 'Register designs by running the app' });
  for (const [name, option] of [
    ['Platform', 'Android'],
    ['Device', 'Pixel 8'],
  ] as const) {
    await dialog.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  }
  await allowWork(page, () => page.getByRole('button', { name: 'Start app' }).click());
  // `watchPictures` looks for the picture just once, so the mirror has to be showing before it is
  // called.
  await dialog.getByRole('img', { name: 'Current device screen' }).waitFor();
}

/** Notes for each picture how long after its reply it was painted. */
function watchPictures(): number[] {
  const delays: number[] = [];
  let arrived = 0;
  // Kept from before the replacement, which would otherwise call itself without end.
  const { parse } = JSON;
  // Every reply of the main process comes through here, and only a new picture is this long.
  JSON.parse = (text, reviver) => {
    // Noted before the text is parsed, so that parsing counts towards the delay.
    if (text.length > 10_000 && text.includes('data:image')) arrived = performance.now();
    return parse(text, reviver);
  };
  const painted = () => delays.push(performance.now() - arrived);
  const picture = document.querySelector('img[data-live]');
  // A frame's callback runs before that frame is painted, and the timeout set in it runs after. A
  // reply at 500 ms whose timeout runs at 540 ms gives a delay of 40.
  new MutationObserver(() => requestAnimationFrame(() => setTimeout(painted))).observe(picture ?? document, {
    attributeFilter: ['src'],
  });
  return delays;
}
