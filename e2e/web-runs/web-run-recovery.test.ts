/*
 * Kills the application in the middle of a web run, starts it again on the same profile folder,
 * and checks that the second start clears what the first left behind and can then carry out the
 * same request. Both starts share one service, one profile and one request, so the second finds
 * the records and files of the first. The site counts its visits, so the first run meets a button
 * without effect and the later one a button that reveals the heading.
 */
import { once } from 'node:events';
import { globSync, mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { readStart, watchRuns } from '../../dev/service/web-run-start.fixture.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowLocalAddress, startWebRun } from './web-run.fixture.ts';

declare const desktopBridge: DesktopBridge;

/** A site whose button does what it should only from the second visit on. */
async function startSite() {
  let visits = 0;
  const site = createServer((_request, reply) => {
    visits += 1;
    const show = visits > 1 ? `document.querySelector('h2').hidden = false` : '';
    reply.writeHead(200, { 'content-type': 'text/html' });
    // The icon is an empty data URL, so the browser doesn't ask for one over HTTP, which would
    // count as a visit. On visit 1 `onclick` is empty; from visit 2 on it unhides the `h2`.
    reply.end(`<link rel="icon" href="data:,"><h1>Where to find us</h1><h2 hidden>Pier 3</h2>
      <button onclick="${show}">Show the plan</button>`);
  });
  // Port 0 lets the system pick a free port, which `address()` can tell only once the server is
  // listening.
  await once(site.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    // `close` alone would wait for connections that a killed or idle browser has left open.
    site.closeAllConnections();
    site.close();
  });
  return `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
}

test('after a crash in the middle of a web run the next start cleans up, and the next run works', async () => {
  const service = await startService({ testedSite: await startSite() });
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-web-run-'));
  onTestFinished(async () => {
    // The service stops before the folder goes, and both happen even when an expectation fails.
    await service.stop();
    removeFolder(profile);
  });
  const { request } = await readStart(service, '/pier');
  const runs = watchRuns(service);
  const open = async () => {
    const { page, stop } = await startApplication({ service, profile, signedIn: 'seoyeon' });
    await page.getByRole('tab', { name: 'Settings' }).waitFor();
    const state = () => page.evaluate(() => desktopBridge.getWebRunState());
    const start = () => startWebRun(page, request);
    return { page, stop, state, start };
  };

  const first = await open();
  expect(await allowLocalAddress(first.page, first.start)).toMatchObject({ status: 'RUNNING' });
  // More than three events show that the run is well under way before the kill. Until a run is
  // recorded, the empty id stands in for it and the check is repeated.
  await vi.waitFor(() =>
    expect(service.control.records.webEvents.where({ runId: runs()[0]?.id ?? '' }).count()).toBeGreaterThan(
      3,
    ),
  );
  await first.stop('kill');

  const second = await open();
  await vi.waitFor(async () =>
    expect(await second.state()).toMatchObject({ status: 'IDLE', cleanupConfirmed: true }),
  );
  // The array must match in length too, so the restart has added no second run.
  expect(runs()).toMatchObject([{ cleanupConfirmed: true }]);
  expect(globSync('web-run-workers/*', { cwd: profileLayout(profile).userData })).toEqual([]);
  // Until the events of the first run are delivered, no other may start.
  await vi.waitFor(async () => expect(await second.start()).toMatchObject({ status: 'RUNNING' }));
  await vi.waitFor(async () =>
    expect(await second.state()).toMatchObject({ status: 'IDLE', errorCode: null }),
  );
  expect(
    runs()
      .map(({ verdict }) => verdict)
      .sort(),
  ).toEqual(['NOT_EVALUATED', 'PASSED']);
});
