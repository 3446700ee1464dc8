/*
 * Follows automation runs from the panel to the phone and back, checking the page against the
 * attempts stored at the service. Most of the tests begin in openRunPanel with a scenario chosen,
 * then queue a run inside allowWork, which deals with the permission asked for the device. Service
 * routes are failed or delayed, and phones changed, before the step that depends on them. Attempts
 * are polled, because a run goes on after the click that started it.
 */
import { expect, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { installEmulator } from '../../dev/devices/sdk/install-emulator.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { allowWork, refuseWork } from '../devices/device-work.fixture.ts';
import { returnLater } from '../harness/return-later.ts';
import { startApplication } from '../harness/start-application.ts';
import { openTree } from '../testcases/testcase-tree.fixture.ts';
import { openRunPanel } from './mobile-run.fixture.ts';
import { heartbeatRoute } from './mobile-worker.fixture.ts';
import { leaveOutLastStep, passing } from './phone-runner.fixture.ts';

/**
 * Declares the type for code handed to page.evaluate. The object itself exists in the page, so
 * using it directly in this test would fail.
 */
declare const desktopBridge: DesktopBridge;

test('a run on the phone is followed to its failure, explained with its picture, repeated and cancelled', async () => {
  const { page, service, button, run, attempts } = await openRunPanel(
    'A night from Seoul begins with the train to Busan',
  );
  const queue = button('Queue device run');
  // The run is queued at the service although the page reports an error. Asking again must find
  // that run instead of adding another.
  service.control.loseReply('POST /api/mobile-automation/runs', { times: 1 });
  await allowWork(page, () => queue.click());
  await page.getByRole('alert').getByText('Could not process the request').waitFor();
  // Two quick presses of Enter repeat the request on top of the lost reply; together they must
  // still leave a single attempt.
  await allowWork(page, async () => {
    await queue.focus();
    for (const key of ['Enter', 'Enter']) await page.keyboard.press(key);
  });
  await run.getByText('Actual result differs from the original expectation').waitFor();
  const failed = run.getByRole('listitem').filter({ hasText: '#4 Check text' });
  // The s flag lets the dots run across line breaks, since the text of the list item spans several
  // lines.
  expect(await failed.innerText()).toMatch(/Choose "Seoul Station".+Failed.+Seoul Station → Osaka/s);
  expect(attempts()).toHaveLength(1);

  const refresh = run.getByRole('button', { name: 'Refresh' }).last();
  // Refreshes on each poll, because files may be registered only after the failure is shown;
  // isVisible answers at once without waiting.
  const isListed = async () => {
    await refresh.click();
    return run.getByText('1 registered files').isVisible();
  };
  await expect.poll(isListed).toBe(true);
  const preview = run.getByRole('button', { name: 'Preview' });
  const download = 'GET /api/mobile-automation/artifacts/:artifactId/download';
  // Replaces the file once with content that cannot match its record, though its type claims to be
  // a picture. The second click then receives the real one.
  service.control.answer(download, 'another picture', { type: 'image/png', times: 1 });
  await preview.click();
  await run.getByText('does not match its record').waitFor();
  await preview.click();
  const picture = page.getByRole('dialog').getByRole('img', { name: 'Screenshot' });
  // The natural width is 0 until a picture has been loaded and decoded, so reaching 780 shows more
  // than the mere presence of the element.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(780);
  await page.keyboard.press('Escape');
  await picture.waitFor({ state: 'detached' });

  await run.getByRole('button', { name: 'Copy link' }).click();
  await button('Link copied').waitFor();
  // However slow this machine is, the phone has done nothing yet when the run is cancelled.
  const isCancelled = Promise.withResolvers<void>();
  service.control.delay(heartbeatRoute, isCancelled.promise);
  await run.getByRole('button', { name: 'Retry' }).click();
  await run.getByText('Retry of: #1').waitFor();
  // Its button is gone, and must not take the keyboard's place along.
  await expect.poll(() => run.evaluate((card) => card === document.activeElement)).toBe(true);
  await run.getByRole('button', { name: 'Cancel run' }).click();
  // While the phone is held back, a status that merely begins with CANCEL is accepted. The
  // heartbeat is released only after that, and then the final CANCELLED is required.
  await expect.poll(() => attempts().at(-1)?.status).toMatch(/^CANCEL/);
  isCancelled.resolve();
  await expect.poll(() => attempts().at(-1)?.status).toBe('CANCELLED');
  await run.getByText('The run was stopped before its first step.').waitFor();
});

test('a run that fails before its first step says why', async () => {
  const { page, devices, button, run } = await openRunPanel(
    'A night from Seoul begins with the train to Busan',
  );
  // Uninstalled before the run is queued, so the check ahead of the first step is what fails.
  devices.phones.uninstall(pixel.serial, 'example.dalmuri.app');
  await allowWork(page, () => button('Queue device run').click());
  await run.getByText('The app is not installed on the device, so no step was run.').waitFor();
  await run.getByText('Blocked').first().waitFor();
});

test('an emulator with the id of the one before takes its tests, and new ones, once somebody allows it', async () => {
  // A copy of the sample phone with an emulator's serial and a device name, so that the name can
  // change later while the serial stays.
  const emulator = { ...pixel, serial: 'emulator-5554', avd: 'Old_phone' };
  const { page, service, devices, button, run, attempts } = await openRunPanel(passing, emulator);
  installEmulator(devices.environment.ANDROID_SDK_ROOT, emulator.avd);
  const statuses = () => attempts().map(({ status }) => status);
  const queue = button('Queue device run');
  await allowWork(page, () => queue.click());
  await expect.poll(statuses).toEqual(['COMPLETED']);

  // No number of times is given, so claiming keeps failing until heal is called and the second run
  // stays queued meanwhile.
  const heal = service.control.fail('POST /api/mobile-automation/agent/claim', 503);
  // Queued without asking for permission again, because the one given for the first run still
  // covers this device.
  await queue.click();
  await expect.poll(statuses).toEqual(['COMPLETED', 'QUEUED']);
  // The swap has to come before heal; otherwise the waiting run could be claimed while the old
  // device was still in place.
  devices.phones.write(emulator.serial, 'avd', 'New_phone');
  heal();
  await run.getByText('Another virtual device is running in place').waitFor();
  const start = run.getByRole('button', { name: 'Start job polling' });
  await refuseWork(page, () => start.click());
  // Refusing changes nothing: polling continues, but stays blocked by the replaced device, and the
  // second run remains queued.
  expect(await page.evaluate(() => desktopBridge.getWorkerState())).toMatchObject({
    status: 'polling',
    blockedReason: 'DEVICE_REPLACED',
  });
  await allowWork(page, () => start.click());
  await expect.poll(statuses).toEqual(['COMPLETED', 'COMPLETED']);

  // Nothing has looked for tests since this one was started.
  devices.phones.unplug(emulator.serial);
  // The list still offers the first device name, although the emulator now running under that
  // serial was renamed and then unplugged.
  await page.getByRole('combobox', { name: 'Device' }).click();
  await page.getByRole('option', { name: emulator.avd }).click();
  // A double click must queue one run: the list of statuses grows from two to exactly three.
  await allowWork(page, () => queue.dblclick());
  await expect.poll(statuses).toEqual(['COMPLETED', 'COMPLETED', 'COMPLETED']);
});

test('a scenario that leaves out a step leads to its editor', async () => {
  const { page, service, button } = await openRunPanel('A night from Seoul begins with the train to Busan');
  // Changes the records after the panel was opened, so the panel has to notice that its scenario
  // no longer covers the test case.
  leaveOutLastStep(service.control.records);
  await returnLater(page);
  await page.getByText('Automation commands do not map to all').waitFor();
  await button('Open scenario editor').click();
  await page.getByText('Choose an app to add actions.').waitFor();
  await button('Load version').click();
  // The pattern wants a first digit from 1 to 9, so an editor that loaded no actions does not
  // pass.
  await page.getByText(/^Automation actions: [1-9]/).waitFor();
});

test('a test case runs for its record as soon as that is chosen, and what the service lacks shows offline', async () => {
  const { page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const { records } = service.control;
  const { tab, button } = shellOf(page);
  const choose = async (name: string, option: string | RegExp) => {
    await page.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  };
  const title = 'A bed for tonight is held after three choices';
  await tab('Test cases').click();
  await page.getByPlaceholder('Search test cases').fill(title);
  await page.getByRole('tree').getByText(title).click();
  await button('Run test').click();
  await choose('Platform', 'Android');
  await choose('Device', 'Pixel 8');
  await page.getByRole('dialog').getByRole('button', { name: 'Run test' }).click();

  // Armed before the record is chosen, since that choice starts the run. It is not limited in
  // number, so the results stay undelivered to the end of the test.
  service.control.fail('POST /api/mobile-automation/attempts/:attemptId/events', 503);
  await choose('Milestone', /^2\.4/);
  await choose('Test plan', /Android/);
  await choose('Runner', 'Tonight');
  // No queue button is pressed here: choosing the record is itself what asks for the device.
  await allowWork(page, () => choose('Record', new RegExp(title)));
  await page.getByRole('article', { name: title }).waitFor();
  // Goes from the stored run to its record and on to the test case, to show that the run was tied
  // to the right one.
  const record = records.testRecords.find(records.mobileRuns.where({}).first()?.testCaseRecordId ?? '');
  expect(records.testCases.find(record?.testCaseId ?? '')?.title).toBe(title);

  const unsent = page.getByText('Server delivery has not been confirmed for these results');
  // By itself the page looks every half a minute, and whenever somebody comes back to the window.
  await vi.waitFor(async () => {
    await page.evaluate(() => void dispatchEvent(new Event('focus')));
    expect(await unsent.isVisible()).toBe(true);
  });
  await page.context().setOffline(true);
  await page.getByText('Displayed results are the last verified server state').first().waitFor();
  // Going offline must not remove the earlier notice; both are shown together.
  expect(await unsent.isVisible()).toBe(true);
  await button('Back to test case').click();
  await button('Run test').waitFor();
});

test('the run panel offers what was added to the test cases since it was opened', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  // Ends with the list of test cases open, which is why Escape is pressed before the test moves on
  // to the tree.
  const openPanel = async () => {
    await tab('Settings').click();
    await tab('Devices').click();
    await button('Device & app tools').click();
    await button('Run automation scenarios').click();
    await page.getByRole('combobox', { name: 'Test case' }).click();
  };
  const option = (name: string) => page.getByRole('option', { name });
  await openPanel();
  await option('A bed for tonight is held after three choices').waitFor();
  await page.keyboard.press('Escape');

  const { rows, press } = await openTree(page, service);
  await rows.last().focus();
  await press('ArrowDown', 'Enter');
  await page.keyboard.type('Refund');
  await press('Enter');
  // Waiting for the number beside the new title makes sure that the test case has been saved
  // before the panel is opened again.
  await rows
    .filter({ hasText: 'Refund' })
    .getByText(/TC\d{6}/)
    .waitFor();
  await openPanel();
  await option('Refund').waitFor();
});
