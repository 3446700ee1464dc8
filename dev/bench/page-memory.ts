import type { Page } from 'playwright-core';

type MemoryDump = { ph: string; pid: number; args: { dumps?: { process_totals?: Record<string, string> } } };

/**
 * The memory in megabytes that the page holds: what belongs to its process alone once garbage is collected. Before
 * that it would count replies that only the stand-in shell's way of passing them on keeps in the page.
 */
export async function readPageMemory(page: Page): Promise<number> {
  await (await page.context().newCDPSession(page)).send('HeapProfiler.collectGarbage');
  const session = await page.context().browser()?.newBrowserCDPSession();
  if (!session) throw new Error('The page has no browser to ask');
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const renderers = new Set(processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id));
  const sizes: number[] = [];
  session.on('Tracing.dataCollected', ({ value }) => {
    for (const { ph, pid, args } of value as unknown as MemoryDump[]) {
      const size = ph === 'v' && renderers.has(pid) && args.dumps?.process_totals?.private_footprint_bytes;
      if (size) sizes.push(Number.parseInt(size, 16));
    }
  });
  const isComplete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  const traceConfig = { includedCategories: ['disabled-by-default-memory-infra'] };
  await session.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
  await session.send('Tracing.requestMemoryDump', { levelOfDetail: 'light' });
  await session.send('Tracing.end');
  await isComplete;
  // The browser's other renderers, such as a spare one, are smaller than a page that shows something.
  return Math.max(...sizes) / 1e6;
}
