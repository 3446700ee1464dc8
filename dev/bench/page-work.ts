import type { Page } from 'playwright-core';

export type PageWork = (action: () => Promise<unknown>) => Promise<number>;

/** Answers how many milliseconds script, style and layout take from an action until the page has drawn what it did. */
export async function watchWork(page: Page): Promise<PageWork> {
  const session = await page.context().newCDPSession(page);
  // Only the time in which the page's thread runs, however busy the machine is.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const parts = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];
    const seconds = metrics.filter(({ name }) => parts.includes(name)).map(({ value }) => value);
    return 1000 * seconds.reduce((sum, value) => sum + value, 0);
  };
  return async (action) => {
    const before = await read();
    await action();
    await page.evaluate(async () => {
      for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
    });
    return (await read()) - before;
  };
}
