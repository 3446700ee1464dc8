import type { Page } from 'playwright-core';

const halfSecond = 30;

/** Notes when each frame of the page comes, until it is asked for the mean one of the slowest half second. */
export async function watchFrames(page: Page): Promise<() => Promise<number>> {
  const frames = await page.evaluateHandle(() => {
    const times: number[] = [];
    const note = (time: number) => {
      times.push(time);
      requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
    return times;
  });
  return async () => {
    const times = await frames.jsonValue();
    return Math.max(
      ...times.slice(halfSecond).map((time, index) => (time - (times[index] ?? 0)) / halfSecond),
    );
  };
}
