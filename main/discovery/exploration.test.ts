import { randomUUID } from 'node:crypto';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';
import { openSimulator } from '../../dev/test/open-simulator.ts';
import { exploreWholeApp } from './whole-app.fixture.ts';

const site = openExplorationSite();

afterEach(() => void vi.restoreAllMocks());

test('explores the whole app on a simulator of an iPhone, which has no way back of its own', async () => {
  const phone = await exploreWholeApp(site, { madeWith: 'uikit' }, openSimulator());
  expect(phone.commands.map(({ name }) => name)).not.toContain('back');
});

test.each(['Android phone', 'iPhone'])(
  'switches are tapped on an %s, and what the system says above them is no other app',
  async (device) => {
    const screens = ['tonight', 'more', 'alerts'].map((screen) => ({ screen }));
    const simulator = device === 'iPhone' ? openSimulator() : undefined;
    const { phone, reach } = await site.exploreFrom({ trail: screens }, simulator);
    expect(await reach('FINISHED', 'WAITING_USER')).toMatchObject({ outcome: 'COMPLETED' });
    expect(phone.taps).toEqual(expect.arrayContaining(['alert_0', 'alert_1']));
  },
);

test('explores an app that came with the phone', async () => {
  site.control.explorer.screenLimit = 3;
  const { openEngine, serial } = await site.openComputer();
  site.preinstall(serial);
  const { start, finish } = openEngine();
  await start();
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});

test('leaves a phone alone that another program drives, and says so', async () => {
  const { openEngine, phone, serial } = await site.openComputer();
  await site.driveElsewhere(serial);
  const { start, reach } = openEngine();
  await start();
  const end = { phase: 'FINISHED', outcome: 'FAILED', errorCode: 'APPIUM_UNAVAILABLE' };
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject(end);
  expect(phone.isAutomated).toBe(true);
});

test('tells of screens by the clock of the service, as that of this computer may be wrong', async () => {
  const fastMs = 11 * 60_000;
  site.control.advance(-fastMs);
  onTestFinished(() => site.control.advance(fastMs));
  site.control.explorer.screenLimit = 2;
  const { openEngine } = await site.openComputer();
  const { start, finish } = openEngine();
  const { runId } = await start();
  await finish();
  const [screen] = site.control.records.observedScreens.where({ runId: runId ?? '' }).all();
  const ageMs = Date.now() - fastMs - Date.parse(screen?.capturedAt ?? '');
  expect(Math.abs(ageMs)).toBeLessThan(fastMs / 2);
});

test('shows the phone also while the AI thinks', async () => {
  const { discoveryPreviewStore, controller, run } = await site.exploreFrom({});
  const route = 'POST /api/mobile-automation/agents/discovery-runs/:runId/decisions';
  onTestFinished(site.control.holdReply(route, 60_000));
  const readPreview = () => {
    const reply = discoveryPreviewStore.read(site.user, run);
    return reply.success ? reply.preview : null;
  };
  await vi.waitFor(() => {
    expect(readPreview()).toMatchObject({
      stage: 'ANALYZING',
      liveUnavailable: false,
      liveFrame: { width: 473 },
    });
  }, 60_000);
  await controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: false });
});
