import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { startService } from '../../dev/service/service.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import type { StartOptions } from '../harness/application.ts';
import { startApplication } from '../harness/start-application.ts';
import { eventsRoute, looks, workerOf } from './mobile-worker.fixture.ts';

declare const desktopBridge: DesktopBridge;

const withPhone: StartOptions = { signedIn: 'seoyeon', devices: [pixel], automationEngine: true };

test('a run goes on without the network, and its results are delivered as soon as the service answers', async () => {
  const application = await startApplication(withPhone);
  const { page, service } = application;
  const { openSettings, queue, tester } = workerOf(application);
  await openSettings();
  const tab = (name: string) => page.getByRole('tab', { name }).click();
  await allowWork(page, async () => {
    await page.getByRole('button', { name: 'Start test polling' }).click();
    await tab('Account');
  });
  await tab('Devices');
  await page.getByText('Checking for tests · Pixel 8').waitFor();

  const first = await queue(looks(2));
  await vi.waitFor(async () => expect((await tester.run(first)).overallVerdict).toBe('PASSED'));
  await page.getByText('Most recent execution').waitFor();

  const reached = Promise.withResolvers<void>();
  service.control.delay(eventsRoute, reached.promise, { times: 1 });
  const before = service.control.requests(eventsRoute).length;
  const second = await queue(looks(5));
  await vi.waitFor(() => expect(service.control.requests(eventsRoute).length).toBeGreaterThan(before));
  const reconnect = service.control.fail(eventsRoute, 503);
  reached.resolve();
  await page.getByText('Results of the previous run have not reached the service yet.').waitFor();
  expect((await tester.run(second)).overallVerdict).toBeUndefined();
  const account = { serverUrl: service.origin, userId: 'usr_seoyeon', selection: null };
  const summary = await page.evaluate((query) => desktopBridge.getLocalOutboxSummary(query), account);
  expect(summary).toMatchObject({ status: 'ready', account: { pendingEvents: 5 }, reasons: [] });

  reconnect();
  await vi.waitFor(async () => expect((await tester.run(second)).overallVerdict).toBe('PASSED'));
  const [attempt] = (await tester.run(second)).attempts;
  expect(attempt.events.map((event: { sequence: number }) => event.sequence)).toEqual([0, 1, 2, 3, 4, 5]);
  await page.getByRole('button', { name: 'Stop test polling' }).click();
  await page.getByRole('button', { name: 'Start test polling' }).and(page.locator(':focus')).waitFor();
});

test('a revoked agent ends its run at once, says so and leaves the phone free', async () => {
  const application = await startApplication(withPhone);
  const { page, service } = application;
  const { device, openSettings, queue, start, tester } = workerOf(application);
  await openSettings();
  const runId = await queue(looks(50));
  const reached = Promise.withResolvers<void>();
  service.control.delay(eventsRoute, reached.promise, { times: 1 });
  await start();
  await vi.waitFor(() => expect(service.control.requests(eventsRoute)).toHaveLength(1));
  await tester.ask('POST', `agents/${device()?.agentId}/revoke`);
  reached.resolve();
  await page.getByText('The Agent was revoked.').waitFor();
  const [attempt] = (await tester.run(runId)).attempts;
  expect(attempt.events.length).toBeLessThan(5);
  expect(attempt.sessionCleanupConfirmedAt).not.toBeNull();
  expect(device()?.activeAttemptId).toBeNull();
});

test('a phone is free again after a kill in mid-run that has also cost the outbox', async () => {
  const service = await startService();
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-outbox-'));
  onTestFinished(async () => {
    await service.stop();
    removeFolder(profile);
  });
  const begin = async () => {
    const application = await startApplication({ ...withPhone, service, profile });
    const worker = workerOf(application);
    await worker.openSettings();
    return { ...application, ...worker };
  };
  const killed = await begin();
  const cutOff = await killed.queue(looks(50));
  await killed.start();
  const attemptOf = async (runId: string) => (await killed.tester.run(runId)).attempts[0];
  await vi.waitFor(async () => expect((await attemptOf(cutOff)).events.length).toBeGreaterThan(1));
  await killed.stop('kill');
  const folder = join(profileLayout(profile).userData, 'mobile-outbox');
  // SQLite could mend the file from those beside it.
  const outbox = readdirSync(folder).filter((name) => !name.endsWith('.claim'));
  for (const name of outbox) writeFileSync(join(folder, name), 'rubbish');

  const { queue, start, tester } = await begin();
  const next = await queue(looks(1));
  await start();
  await vi.waitFor(async () => expect((await tester.run(next)).overallVerdict).toBe('PASSED'));
  expect(await attemptOf(cutOff)).toMatchObject({
    verdict: 'BLOCKED',
    sessionCleanupConfirmedAt: expect.any(String),
  });
  await vi.waitFor(() => expect(readdirSync(folder).filter((name) => name.endsWith('.claim'))).toEqual([]));
});
