import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';

const site = openExplorationSite();
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: null, screenLimit: 4 });
});
afterEach(() => void vi.restoreAllMocks());

async function explore() {
  const computer = await site.openComputer();
  const engine = computer.openEngine();
  const { projectId, runId } = await engine.start();
  await vi.waitFor(() => expect(computer.phone.taps.length).toBeGreaterThan(0));
  return { ...computer, ...engine, run: { projectId: projectId ?? '', runId: runId ?? '' } };
}

function cutOff(): () => void {
  const reconnect = site.control.cutOff();
  onTestFinished(reconnect);
  return reconnect;
}

/** Leases that last for some seconds only. */
function shortenLeases(): void {
  const ask = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const response = await ask(...request);
    if (!String(request[0]).endsWith('/lease') || !response.ok) return response;
    const { code, data } = (await response.json()) as { code: number; data: { serverTime: string } };
    const leaseExpiresAt = new Date(Date.parse(data.serverTime) + 6000).toISOString();
    return Response.json({ code, data: { ...data, leaseExpiresAt } });
  });
}

test.each(['stopped by its user', 'left by its lease'])(
  'a run that is %s while the network is away keeps its results, and its phone is free meanwhile',
  async (end) => {
    const isStopped = end.startsWith('stopped');
    if (!isStopped) shortenLeases();
    const { controller, reach, run, serial } = await explore();
    const reconnect = cutOff();
    if (isStopped) void controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: true });
    await vi.waitFor(() => expect(controller.getState().awaitsService).toBe(true));
    expect(controller.usesDevice()).toBe(false);
    expect(await site.phonesInUse()).not.toContain(serial);

    reconnect();
    expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'PARTIAL' });
    expect(site.control.records.discoveryRuns.find(run.runId)?.status).toBe('PARTIAL');
  },
);

/** Explores until the first results are being made. */
async function makeResults() {
  const route = 'POST /api/mobile-automation/agents/discovery-runs/:runId/asset-batches';
  onTestFinished(site.control.holdReply(route, 60_000, { times: 1 }));
  const before = site.control.requests(route).length;
  const explored = await explore();
  await vi.waitFor(() => expect(site.control.requests(route).length).toBeGreaterThan(before));
  return explored;
}

test('results that nobody wants are given up without the network, which the user need not wait for', async () => {
  const { controller, reach, run } = await makeResults();
  const reconnect = cutOff();
  void controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: false });
  await vi.waitFor(() =>
    expect(controller.getState()).toMatchObject({ phase: 'STOPPING', awaitsService: true }),
  );
  reconnect();
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'CANCELLED' });
});

test('results are made to their end, however long the network is away or the computer sleeps', async () => {
  const { reach } = await makeResults();
  const reconnect = cutOff();
  await wait(9000);
  const now = Date.now;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 3_600_000);
  reconnect();
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'COMPLETED' });
});
