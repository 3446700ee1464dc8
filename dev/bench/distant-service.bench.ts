import { setTimeout as wait } from 'node:timers/promises';
import { type Answer, runScript, startSite } from '../../main/web-runs/execution/script-run.fixture.ts';
import type { WebRunAck } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { findWebRunBrowser } from '../shell/chromium/find-web-run-browser.ts';
import { compare, type Figure } from './figure.ts';
import { grantScript } from './script-authority.ts';

const distantMs = 100;
const browser = { executablePath: findWebRunBrowser() ?? '' };
const deadlineAt = new Date(Date.now() + 3_600_000).toISOString();

/** Tells how long the page took from the first look at its address until all of it was there. */
const report = `addEventListener('load', () => fetch('/loaded?' + performance.now()).then(() => { document.body.id = 'loaded'; }));`;
const pictures = Array.from({ length: 40 }, (_, index) => `<img src="/picture?${index}">`).join('');
const modules = Array.from({ length: 250 }, (_, index) => `import '/module?${index}';`).join('\n');

const pages: Record<string, Answer> = {
  '/pictures': `<script>${report}</script>${pictures}`,
  '/modules': `<script>${report}</script><script type="module" src="/main"></script>`,
  '/picture': (_, reply) =>
    reply.setHeader('content-type', 'image/svg+xml').end('<svg xmlns="http://www.w3.org/2000/svg"/>'),
  '/main': (_, reply) => reply.setHeader('content-type', 'text/javascript').end(modules),
  '/module': (_, reply) => reply.setHeader('content-type', 'text/javascript').end('export {};'),
  '/loaded': '',
};

/** What a tested page suffers from a service at the other end of the world. */
export async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const [page, what] of [
    ['/pictures', '40 pictures'],
    ['/modules', '250 modules'],
  ] as const) {
    const [distant, near] = await compare(
      5,
      () => timeToLoad(page, distantMs),
      () => timeToLoad(page, 0),
    );
    const name = `A tested page of ${what} with a distant service, against a near one`;
    figures.push({ name, value: distant / near, limit: 2, unit: 'times' });
  }
  return figures;
}

async function timeToLoad(page: string, distance: number): Promise<number> {
  using site = await startSite(pages);
  const ask = async (): Promise<WebRunAck> => {
    await wait(distance);
    const now = Date.now();
    return {
      serverTime: new Date(now).toISOString(),
      runId: 'run1',
      acknowledgedClientSequence: 0,
      continueExecution: true,
      leaseExpiresAt: new Date(now + 15_000).toISOString(),
      deadlineAt,
    };
  };
  const authority = await grantScript({ deadlineAt, ask });
  const run = runScript(
    {
      origin: site.origin,
      actions: [
        { action: 'navigate', url: page },
        { action: 'waitFor', target: { by: 'css', value: '#loaded' }, state: 'visible' },
        { action: 'finish' },
      ],
      limits: { actionTimeoutMs: 30_000 },
    },
    { browser, assertCurrent: authority.assertCurrent },
  );
  const { errorCode } = await run.finished;
  authority.dispose();
  const told = site.asked.find((address) => address.startsWith('/loaded'));
  if (!told) throw new Error(`The page did not load: ${errorCode}`);
  return Number(told.split('?')[1]);
}
