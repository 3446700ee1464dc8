import type { Locator, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { galaxy, pixel } from '../../dev/devices/sample-phones.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { eventsRoute, heartbeatRoute } from './mobile-worker.fixture.ts';
import { addPhoneRunner, failing, passing } from './phone-runner.fixture.ts';

const cancelRoute = 'POST /api/mobile-automation/runs/:runId/cancel';

async function openBatch(page: Page, phone = pixel): Promise<Locator> {
  const runner = page.getByRole('row', { name: 'Every evening' });
  await runner.getByRole('button', { name: 'Run sequentially' }).click();
  const dialog = page.getByRole('dialog', { name: 'Run Every evening sequentially' });
  await dialog.getByRole('combobox', { name: 'Device' }).click();
  await page.getByRole('option', { name: phone.model }).click();
  const versions = dialog.getByRole('combobox', { name: /^Scenario version/ });
  await versions.first().waitFor();
  for (const version of await versions.all()) {
    await version.click();
    await page.getByRole('option', { name: 'v1' }).click();
  }
  return dialog;
}

test('all records of a runner run one after another on a phone, also past a failure, until somebody stops them', async () => {
  const { desktop, devices, page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const records = addPhoneRunner(service.control.records, [failing, passing]);
  await openPlan(page, '2.4 여권 등록과 침대 선택', 'Android regression');

  let dialog = await openBatch(page);
  const start = () => dialog.getByRole('button', { name: 'Start', exact: true }).click();
  expect(await desktop.isKeptAwake()).toBe(false);
  await allowWork(page, start);
  await expect.poll(() => desktop.isKeptAwake()).toBe(true);
  await dialog.getByText('Verdict: Failed').waitFor();
  await page.keyboard.press('Escape');
  await dialog.getByText('All test executions have ended.').waitFor();
  await dialog.getByText('Verdict: Passed').waitFor();
  const runsOf = (index: number) =>
    service.control.records.mobileRuns.where({ testCaseRecordId: records[index]?.id }).count();
  expect([runsOf(0), runsOf(1)]).toEqual([1, 1]);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  const opener = page.getByRole('row', { name: 'Every evening' }).getByRole('button', { name: 'Run seq' });
  expect(await opener.evaluate((button) => button === document.activeElement)).toBe(true);

  // However quick the phone is, its run doesn't end before it is released.
  const holdPhone = (route: string) => {
    const released = Promise.withResolvers<void>();
    onTestFinished(service.control.delay(route, released.promise));
    return released.resolve;
  };

  // The worker serves the phone already, so nobody is asked again.
  dialog = await openBatch(page);
  let release = holdPhone(heartbeatRoute);
  const keepsPace = async () => !(await desktop.windows())[0]?.isThrottled;
  await expect.poll(keepsPace).toBe(false);
  await start();
  await expect.poll(keepsPace).toBe(true);
  await dialog.getByRole('button', { name: 'Stop' }).click();
  await expect.poll(() => service.control.requests(cancelRoute).length).toBe(1);
  release();
  await dialog.getByText('Remaining cases were not executed.').waitFor();
  await dialog.getByText('Not executed', { exact: true }).first().waitFor();
  expect(runsOf(1)).toBe(1);
  await dialog.getByText(`Last executed: ${failing} (Cancelled)`).waitFor();
  await dialog.getByRole('button', { name: `Open run: ${failing}` }).click();
  await page.getByRole('article', { name: failing }).waitFor();
  await openPlan(page, '2.4 여권 등록과 침대 선택', 'Android regression');

  // Without the network nobody can follow the run for a while; the phone finishes it all the same.
  dialog = await openBatch(page);
  release = holdPhone(eventsRoute);
  await start();
  await dialog.getByText('Running', { exact: true }).waitFor();
  // The page of the runs, still open behind, goes on asking for devices that are free.
  const devicesRead = () => service.control.requests('GET /api/mobile-automation/agents/devices').length;
  const before = devicesRead();
  await expect.poll(devicesRead).toBeGreaterThan(before + 1);
  expect(await dialog.getByRole('combobox', { name: 'Device' }).innerText()).toContain('Pixel 8');
  const network = page.context();
  await network.setOffline(true);
  await dialog.getByText("The service isn't answering at the moment.").waitFor();
  await network.setOffline(false);
  release();
  await dialog.getByText('All test executions have ended.').waitFor();
  expect(runsOf(1)).toBe(2);

  // The worker goes on serving the phone, until it is wanted for another one.
  devices.phones.plugIn(galaxy);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  dialog = await openBatch(page, galaxy);
  await start();
  await dialog.getByRole('button', { name: 'Stop test polling' }).click();
  await allowWork(page, start);
  await dialog.getByText('Verdict: Failed').waitFor();
  await dialog.getByText('All test executions have ended.').waitFor();
});

test('a batch runs each test once and to its end beside a failing service and a loose cable, and the next one is planned anew', async () => {
  const { devices, page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const { control } = service;
  const records = addPhoneRunner(control.records, [failing, passing]);
  await openPlan(page, '2.4 여권 등록과 침대 선택', 'Android regression');
  control.fail('GET /api/mobile-automation/scenarios', 503, undefined, { times: 1 });
  const dialog = await openBatch(page);

  const queueRoute = 'POST /api/mobile-automation/runs';
  control.loseReply(queueRoute, { times: 1 });
  control.fail('GET /api/mobile-automation/runs/:runId', 503, undefined, { times: 3 });
  // The phone begins only once the service has heard of it.
  const isFailing = Promise.withResolvers<void>();
  control.delay(heartbeatRoute, isFailing.promise);
  await allowWork(page, () => dialog.getByRole('button', { name: 'Start', exact: true }).click());
  await expect.poll(() => control.requests(heartbeatRoute).length).toBeGreaterThan(0);
  control.fail('GET /api/mobile-automation/auth/desktop-session', 503, undefined, { times: 2 });
  const isUnplugged = Promise.withResolvers<void>();
  control.delay(queueRoute, isUnplugged.promise);
  isFailing.resolve();
  await dialog.getByText('Verdict: Failed').waitFor();
  devices.phones.unplug(pixel.serial);
  isUnplugged.resolve();
  await dialog.getByText('Waiting for the selected device.').waitFor();
  devices.phones.plugIn(pixel);
  await dialog.getByText('All test executions have ended.').waitFor();
  await dialog.getByText('Verdict: Passed').waitFor();
  expect(control.requests(queueRoute)).toHaveLength(3);
  for (const { id } of records) {
    expect(control.records.mobileRuns.where({ testCaseRecordId: id }).count()).toBe(1);
  }

  // A scenario may have been mended since.
  await dialog.getByRole('button', { name: 'Close' }).last().click();
  await dialog.waitFor({ state: 'detached' });
  const read = Promise.withResolvers<void>();
  onTestFinished(control.delay('GET /api/mobile-automation/scenarios', read.promise));
  await page.getByRole('row', { name: 'Every evening' }).getByRole('button', { name: 'Run seq' }).click();
  await dialog.getByLabel('Loading').waitFor();
  expect(await dialog.getByRole('combobox', { name: /^Scenario version/ }).count()).toBe(0);
  read.resolve();
  await dialog
    .getByRole('combobox', { name: /^Scenario version/ })
    .first()
    .waitFor();
});
