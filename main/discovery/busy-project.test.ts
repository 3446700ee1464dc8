import { randomUUID } from 'node:crypto';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';

const site = openExplorationSite();
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: null, screenLimit: 3 });
});

const apply = 'POST /api/mobile-automation/agents/discovery-runs/:runId/asset-batches/:batchRef/apply';
const projectId = 'prj_dalmuri';

/** Begins to explore, and tells when the results are on their way into the project. */
async function explore() {
  const { openEngine } = await site.openComputer();
  const engine = openEngine();
  const { runId } = await engine.start();
  const before = site.control.requests(apply).length;
  const hasApplied = (times: number) =>
    vi.waitFor(() => expect(site.control.requests(apply).length).toBeGreaterThanOrEqual(before + times));
  return { ...engine, run: { projectId, runId: runId ?? '' }, hasApplied };
}

test('colleagues who add designs while results are put into the project cost none', async () => {
  const { control } = site;
  const { finish, hasApplied } = await explore();
  for (const [index, title] of ['Menu', 'Basket', 'Map'].entries()) {
    const added = Promise.withResolvers<void>();
    onTestFinished(control.delay(apply, added.promise, { times: 1 }));
    await hasApplied(index + 1);
    const nothing = { description: null, tagIds: [], imageUrl: null, imageKey: null };
    const design = { projectId, title, ...nothing, idempotencyKey: randomUUID() };
    expect(await control.as('haruto', 'POST', '/api/designs', design)).toMatchObject({ status: 200 });
    added.resolve();
  }
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});

test('results count that were stored before the service refused them', async () => {
  const { finish } = await explore();
  onTestFinished(site.control.refuseExploration(apply, 'VERSION_CONFLICT'));
  onTestFinished(site.control.loseReply(apply, { times: 1 }));
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});

test('a run whose results are refused again and again can be stopped', async () => {
  const { controller, run, hasApplied } = await explore();
  onTestFinished(site.control.refuseExploration(apply, 'VERSION_CONFLICT'));
  await hasApplied(2);
  await controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: false });
  expect(controller.getState()).toMatchObject({ phase: 'FINISHED', outcome: 'CANCELLED' });
});

test('a run that somebody else has taken over ends', async () => {
  const { finish, run, hasApplied } = await explore();
  const taken = Promise.withResolvers<void>();
  onTestFinished(site.control.delay(apply, taken.promise, { times: 1 }));
  await hasApplied(1);
  const { discoveryRuns } = site.control.records;
  const found = discoveryRuns.find(run.runId);
  if (found) discoveryRuns.change(found, { version: found.version + 1 });
  taken.resolve();
  expect(await finish()).toMatchObject({ phase: 'RECOVERY_REQUIRED', errorCode: 'VERSION_CONFLICT' });
});

test('a service that fails for longer than a moment costs no results', async () => {
  const { finish } = await explore();
  for (const status of [500, 503])
    onTestFinished(site.control.fail(apply, status, 'api.error.server', { times: 3 }));
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});
