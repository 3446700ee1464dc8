/*
 * Times web runs of the application against a local page: from the claim to the first visit, less
 * what a bare browser launch takes, and from each kind of end until the run's processes and proxy
 * port are gone. For each sample, measure opens a new application on one shared profile, whose
 * journal tells the processes of a run. The promise of a visit has to be taken before the run
 * begins, as nextVisit replaces the one before. What has no event to wait for is polled by until,
 * which gives up after two minutes.
 */
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { type Application, openApplication } from '../../e2e/harness/application.ts';
import { withoutScreens } from '../../e2e/harness/without-screens.ts';
import { allowLocalAddress, startWebRun } from '../../e2e/web-runs/web-run.fixture.ts';
import { type RunPart, watchJournal } from '../../e2e/web-runs/web-run-parts.fixture.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startService } from '../service/service.ts';
import { readStart, watchRuns } from '../service/web-run-start.fixture.ts';
import { findWebRunBrowser } from '../shell/chromium/find-web-run-browser.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { compare, type Figure, timed } from './figure.ts';

declare const desktopBridge: DesktopBridge;

const claim = 'POST /api/projects/:projectId/automation-runs/:runId/claim';
const executablePath = findWebRunBrowser() ?? '';
const patienceMs = 120_000;

/** How soon a web run sees its first page, and how soon nothing runs any more after each kind of end. */
export async function measure(): Promise<Figure[]> {
  const site = await startSite();
  const service = await startService({ testedSite: site.origin });
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const { request } = await readStart(service, '/');
  const runs = watchRuns(service);
  const journal = watchJournal(profile);
  // One run without a completion time keeps this false, also one left by an earlier sample. An
  // empty list counts as over, so it is asked only after a run has visited the page.
  const isOver = () => runs().every(({ completedAt }) => completedAt !== null);

  /** An application that has just started has everything still to load for its run. */
  async function inApplication<Result>(work: (application: Application) => Promise<Result>): Promise<Result> {
    const application = await openApplication({
      service,
      profile,
      signedIn: 'seoyeon',
      pageScript: withoutScreens,
    });
    await application.page.evaluate(() => desktopBridge.recoverWebRun());
    try {
      return await work(application);
    } finally {
      await application.stop();
    }
  }
  // Several callers do not wait for this promise, and an application that stops during the run may
  // reject it; unhandled, that would end the benchmark.
  const begin = ({ page }: Application) => startWebRun(page, request).catch(() => {});

  await inApplication((application) => allowLocalAddress(application.page, () => begin(application)));
  const timeToPage = () =>
    inApplication(async (application) => {
      // Requests of earlier samples stay counted, so a new claim shows only as a higher number:
      // after 2 claims, the wait ends at 3.
      const claims = service.control.requests(claim).length;
      const visited = site.nextVisit();
      void begin(application);
      await until(() => service.control.requests(claim).length > claims);
      // The clock starts when the claim is noticed, which can be a polling interval of 5 ms after
      // it came.
      return timed(() => visited);
    });
  const [owned, bare] = await compare(3, timeToPage, () => timeToBarePage(site));

  const kill = async (part: RunPart) => {
    process.kill((await journal.waitFor(part, patienceMs))?.pid ?? 0, 'SIGKILL');
  };
  // A stop, a quit and a crash of the application are only set off here, not awaited, so the time
  // they take is part of the figure. The result is awaited, so only what outlives it counts.
  const ends: Record<string, (application: Application) => Promise<void>> = {
    'its result': () => until(isOver),
    'a stop': async ({ page }) => void page.evaluate(() => desktopBridge.stopWebRun()).catch(() => {}),
    'a quit': async ({ stop }) => void stop(),
    'a crash of the application': async ({ stop }) => void stop('kill'),
    "a crash of the browser's guard": () => kill('worker'),
    'a crash of the browser': () => kill('browser'),
  };
  const figures = [];
  for (const [name, end] of Object.entries(ends)) {
    const value = await inApplication(async (application) => {
      const visited = site.nextVisit();
      void begin(application);
      await visited;
      const browser = await journal.waitFor('browser', patienceMs);
      const proxyPort = Number(/--proxy-server=\S+:(\d+)/.exec(browser?.line ?? '')?.[1]);
      await end(application);
      // Every other port of the run belongs to one of its processes.
      const isGone = async () => (await journal.listLiving()).length === 0 && !(await isOpen(proxyPort));
      return timed(() => until(isGone));
    });
    figures.push({
      name: `Processes and ports of a web run after ${name}`,
      value,
      limit: 10_000,
      unit: 'ms',
    });
  }

  await service.stop();
  site.stop();
  removeFolder(profile);
  const name = 'Claim of a web run to its first page, beyond what the bare browser driver takes';
  return [{ name, value: owned - bare, limit: 2000, unit: 'ms' }, ...figures];
}

async function timeToBarePage({ origin, nextVisit }: Site): Promise<number> {
  const visited = nextVisit();
  const start = performance.now();
  const browser = await chromium.launch({ executablePath });
  const page = await browser.newPage();
  const opened = page.goto(origin);
  await visited;
  // The time ends when the request reaches the site, as for a web run, and not when the page has
  // loaded. The navigation is still awaited before the browser closes under it.
  const time = performance.now() - start;
  await opened;
  await browser.close();
  return time;
}

type Site = Awaited<ReturnType<typeof startSite>>;

/** Tells when somebody comes. */
async function startSite() {
  let visit = Promise.withResolvers<void>();
  const server = createServer((request, response) => {
    // Other requests of a browser, such as the one for an icon, are answered too but are no visit.
    if (request.url === '/') visit.resolve();
    response.setHeader('content-type', 'text/html').end('<h1>Lost and found</h1>');
  });
  // Port 0 lets the system choose a free one, so the address can be read only once the server
  // listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    nextVisit() {
      visit = Promise.withResolvers();
      return visit.promise;
    },
    stop() {
      server.closeAllConnections();
      server.close();
    },
  };
}

async function until(holds: () => boolean | Promise<boolean>): Promise<void> {
  const deadline = performance.now() + patienceMs;
  // The first look comes before any wait, so what already holds costs no 5 ms. A look that does
  // not settle is not cut short by the deadline.
  while (!(await holds())) {
    if (performance.now() > deadline) throw new Error('Nothing happens any more');
    await wait(5);
  }
}

async function isOpen(port: number): Promise<boolean> {
  const socket = connect(port, '127.0.0.1');
  try {
    // A refused connection emits an error, which makes once reject and so leads to false.
    await once(socket, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}
