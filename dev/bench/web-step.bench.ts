/*
 * Times the steps of a scripted web test and divides what they take beyond looking at the page by
 * the time of the writes and requests they need. A worker thread serves both the page and the
 * requests. The script has a browser of its own, while a second one stays open here for bare
 * steps. Whenever a step of the script starts, timeSteps halts its clock and lets takeBareStep do
 * the same work without the script around it, so both sides are sampled in turn. Medians of both
 * go into the final ratio.
 */
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { chromium, type Page } from 'playwright-core';
import { replaceFile } from '../../main/core/storage/durable-file.ts';
import { runScript } from '../../main/web-runs/execution/script-run.fixture.ts';
import type { WebRunAck } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { findWebRunBrowser } from '../shell/chromium/find-web-run-browser.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { type Figure, timed } from './figure.ts';
import { grantScript } from './script-authority.ts';

const steps = 100;
const executablePath = findWebRunBrowser() ?? '';
/**
 * An hour from loading this module; the service and the script's authority are given the same
 * deadline.
 */
const deadlineAt = new Date(Date.now() + 3_600_000).toISOString();
const journal = Buffer.alloc(4096, 'a');

/** What a step of a web test adds to its looks at the page, against its durable writes and requests alone. */
export async function measure(): Promise<Figure[]> {
  const workerData = { runId: 'run1', deadlineAt };
  const service = new Worker(new URL('web-run-service.ts', import.meta.url), { workerData });
  const [origin] = (await once(service, 'message')) as [string];
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const server = await chromium.launchServer({ executablePath });
  try {
    const browser = await chromium.connect(server.wsEndpoint());
    const page = await browser.newPage();
    await page.goto(origin);
    const needs = createNeeds(origin, join(folder, 'journal'));
    const bare: { looks: number; needed: number }[] = [];
    const whole = await timeSteps(origin, needs, async () => {
      bare.push(await takeBareStep(page, needs));
    });
    const looks = median(bare.map((step) => step.looks));
    const needed = median(bare.map((step) => step.needed));
    const name = 'A web step beside its looks at the page, against its writes and requests';
    // With medians of 30 ms for a whole step, 12 ms for its looks and 15 ms for its needs, this is
    // (30 - 12) / 15 = 1.2.
    return [{ name, value: (median(whole) - looks) / needed, limit: 1.5, unit: 'times' }];
  } finally {
    await server.close();
    await service.terminate();
    removeFolder(folder);
  }
}

type Needs = ReturnType<typeof createNeeds>;

/** What a step cannot do without: each event is kept, sent and ticked off, and the service is asked before each act. */
function createNeeds(origin: string, path: string) {
  const write = () => replaceFile(path, journal, { flush: true });
  const ask = async (body: unknown): Promise<WebRunAck> => {
    const reply = await fetch(origin, { method: 'POST', body: JSON.stringify(body) });
    return (await reply.json()) as WebRunAck;
  };
  const report = async (send: () => Promise<unknown>) => {
    write();
    await send();
    write();
  };
  return { ask, report };
}

/** Runs a script, and something else between its steps, which so meets the same machine. */
async function timeSteps(
  origin: string,
  { ask, report }: Needs,
  between: () => Promise<void>,
): Promise<number[]> {
  const authority = await grantScript({ deadlineAt, ask });
  // No step precedes the first one, so the first time noted is NaN; it is cut off at the end.
  let begin = Number.NaN;
  const times: number[] = [];
  const look = { action: 'assertVisible', target: { by: 'css', value: 'h1' } } as const;
  const run = runScript(
    { origin, actions: [{ action: 'navigate', url: '/' }, ...Array(steps).fill(look)] },
    {
      browser: { executablePath },
      onEvent: async (event) => {
        if (event.type === 'STEP_STATE' && event.payload.status === 'RUNNING') {
          // A step lasts from its own RUNNING event to that of the next, so the last step of the
          // script gets no time.
          times.push(performance.now() - begin);
          await between();
          // Set after the bare step, which thus counts for neither neighbour, but before the
          // report below, whose writes and request belong to the step that begins.
          begin = performance.now();
        }
        await report(() => authority.append(event));
      },
      assertCurrent: authority.assertCurrent,
    },
  );
  const { verdict } = await run.finished;
  // Comes before the verdict is judged, so that a run that did not pass lets go of its authority
  // too.
  authority.dispose();
  if (verdict !== 'PASSED') throw new Error(`The run was ${verdict}`);
  // The first step opens the page.
  return times.slice(2);
}

/** The same looks, writes and requests in the same order, with nothing around them. */
async function takeBareStep(page: Page, { ask, report }: Needs) {
  const asking = () => ask({});
  const reporting = () => report(() => ask({ events: [] }));
  const lookForLogin = async () => {
    for (const selector of ['input[name=otp]', 'iframe[src*=captcha]', 'input[type=password]']) {
      await page.locator(selector).filter({ visible: true }).count();
    }
  };
  const lookAtTarget = async () => {
    await page.locator('h1').count();
    // Of several, those in a dialog may be meant.
    await page.locator('h1').count();
    await page.locator('h1').isVisible();
  };
  // The awaits run one after the other, in the order written. In all, a bare step makes two
  // reports and asks three times, which is four durable writes and five requests, and looks once
  // at the target and twice for a login.
  const needed = [await timed(reporting), await timed(asking)];
  const looks = [await timed(lookAtTarget)];
  needed.push(await timed(asking));
  looks.push(await timed(lookForLogin));
  needed.push(await timed(reporting), await timed(asking));
  looks.push(await timed(lookForLogin));
  return { looks: sum(looks), needed: sum(needed) };
}

/**
 * Without a start value, reduce throws on an empty list; both lists summed here have entries.
 */
const sum = (times: number[]) => times.reduce((total, time) => total + time);
/**
 * Sorts a copy by number. An even count gives the upper of the two middle values: 1, 2, 3 and 10
 * give 3. An empty list gives 0.
 */
const median = (times: number[]) => times.toSorted((one, other) => one - other)[times.length >> 1] ?? 0;
