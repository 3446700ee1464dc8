import { expect, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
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
