import { chooseLargeImages } from '../../e2e/designs/large-images.fixture.ts';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Figure } from './figure.ts';

const count = 50;

/** How long the window stands still at most while many large images become designs. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  const { files } = service.control.records;
  const wanted = files.where({}).count() + count;
  await chooseLargeImages(page, count);
  const gaps = await page.evaluateHandle(watchStandstills);
  while (files.where({}).count() < wanted) await page.waitForTimeout(200);
  const value = Math.max(...(await gaps.jsonValue()));
  await stop();
  return [
    { name: `Longest standstill while ${count} images of 12 MB are added`, value, limit: 100, unit: 'ms' },
  ];
}

/** Notes how long the page takes each time to come back to what waits for it. */
function watchStandstills(): number[] {
  const gaps: number[] = [];
  let last = performance.now();
  setInterval(() => {
    const now = performance.now();
    gaps.push(now - last);
    last = now;
  }, 5);
  return gaps;
}
