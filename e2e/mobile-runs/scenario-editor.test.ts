import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import type { Service } from '../../dev/service/service.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const testCase = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';
const unwritten = '앱을 처음 실행하고 휴대폰 번호로 가입한다';
const secret = 'qzxjwvk';
const saves = 'POST /api/mobile-automation/scenarios';

/** The editor for a test case of the sample, as a user comes to it. */
async function openEditor(page: Page, { control }: Service) {
  const { button, isAt, openTool } = shellOf(page);
  const combobox = (name: string) => page.getByRole('combobox', { name, exact: true });
  const choose = async (field: string, option: string) => {
    await combobox(field).click();
    await page.getByRole('option', { name: option }).first().click();
  };
  const testCaseId = control.records.testCases.where({ title: testCase }).first()?.id ?? '';
  await isAt('달무리 Dalmuri');
  await openTool('Scenario editor');
  await choose('Project', '달무리');
  await choose('Test case', testCase);
  await choose('App', 'Android');
  await expect.poll(() => button('Add action').isEnabled()).toBe(true);
  return {
    button,
    combobox,
    openTool,
    choose,
    textbox: (name: string) => page.getByRole('textbox', { name, exact: true }),
    steps: () =>
      page.getByRole('listbox', { name: 'Automation actions' }).getByRole('option').allInnerTexts(),
    isFocused: (field: ReturnType<typeof combobox>) =>
      expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true),
    isSaved: (version: number) => page.getByText(`Saved immutable version v${version}`).waitFor(),
    versions: () => control.records.scenarioVersions.where({ testCaseId }).all(),
  };
}

/** Everything that the page's scripts still hold. */
async function readMemory(page: Page): Promise<string> {
  const session = await page.context().newCDPSession(page);
  const chunks: string[] = [];
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk));
  await session.send('HeapProfiler.takeHeapSnapshot');
  await session.detach();
  return chunks.join('');
}

function isUncovered(field: Element): boolean {
  const { left, top } = field.getBoundingClientRect();
  return field === document.elementFromPoint(left + 9, top + 2);
}

test('a scenario is written by keyboard, saved, changed and saved again, with a secret that nobody sees', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const editor = await openEditor(page, service);
  const { button, combobox, textbox, steps, isFocused, isSaved, versions } = editor;
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };

  await button('Add action').click();
  await isFocused(combobox('TC step'));
  await press('ArrowDown', 'Enter', 'Tab');
  await page.keyboard.type('input');
  await press('Enter');
  await press('Control+S');
  // Nothing is sent, and the first fault is where one types.
  await isFocused(textbox('Selector value'));
  expect(service.control.requests(saves)).toEqual([]);
  await page.keyboard.type('email');
  await press('Control+D', 'Control+D');
  await page.keyboard.type('_again');
  await press('Alt+ArrowUp', 'Escape', 'ArrowDown', 'Delete');
  expect(await steps()).toEqual([expect.stringContaining('email'), expect.stringContaining('email_again')]);

  const heal = service.control.fail(saves, 503);
  await press('Control+S');
  await page.getByText('An error occurred while processing').waitFor();
  heal();
  await editor.openTool('Device & SDK check');
  await editor.openTool('Scenario editor');
  await press('Control+S', 'Control+S');
  await isSaved(1);

  // In a small window the header, which stays, covers a third of the fields.
  const size = page.viewportSize();
  await page.setViewportSize({ width: 712, height: 442 });
  await combobox('Saved versions').focus();
  await press('Shift+Tab');
  await isFocused(combobox('Start mode'));
  expect(await combobox('Start mode').evaluate(isUncovered)).toBe(true);
  if (size) await page.setViewportSize(size);

  await button('Manage local secrets').click();
  const dialog = page.getByRole('dialog', { name: 'Local secrets' });
  await dialog.getByRole('textbox', { name: 'Reference name' }).fill('login.email');
  await dialog.getByLabel('Secret value').focus();
  // Key by key, as the test itself would leave a whole text in the page's memory.
  await press(...secret, 'Enter');
  await dialog.getByRole('button', { name: 'Use' }).click();
  await dialog.waitFor({ state: 'detached' });
  expect(await textbox('Secret reference key').inputValue()).toBe('login.email');
  await press('Control+S');
  await isSaved(2);

  const typed = versions().map(({ definition }) => definition.steps.map(({ valueRef = '' }) => valueRef));
  expect(typed.toSorted()).toEqual([
    ['', ''],
    ['', 'login.email'],
  ]);
  expect(JSON.stringify(service.control.requests())).not.toContain(secret);
  const memory = await readMemory(page);
  expect([memory.includes('login.email'), memory.includes(secret)]).toEqual([true, false]);

  // What is typed while a version is being stored belongs to the next one.
  const reply = Promise.withResolvers<void>();
  service.control.holdReply(saves, reply.promise, { times: 1 });
  await textbox('Selector value').fill('mail');
  await press('Control+S');
  await expect.poll(versions).toHaveLength(3);
  await page.keyboard.type('box');
  reply.resolve();
  await button('Save immutable version').click({ trial: true });
  expect(await textbox('Selector value').inputValue()).toBe('mailbox');
  await press('Control+S');
  await isSaved(4);

  service.control.loseReply(saves, { times: 1 });
  await textbox('Selector value').fill('post');
  await press('Control+S');
  await page.getByText('Could not process the request.').first().waitFor();
  await press('Control+S');
  await isSaved(5);
  expect(versions()).toHaveLength(5);

  // A version with a step that a colleague has removed could never run.
  const { testCaseSteps } = service.control.records;
  const lost = testCaseSteps.find(versions()[0]?.definition.steps[0]?.tcStepId);
  if (lost) testCaseSteps.remove(lost);
  await button('Save immutable version').click();
  await page.getByText('Check the required selections').first().waitFor();
  expect(versions()).toHaveLength(5);
});

test('an element is picked by its words on an ordinary phone, and the step that uses it is tried there', async () => {
  const { page, service, devices } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  devices.phones.inHand(pixel.serial).describeAs({ madeWith: 'compose' });
  devices.phones.addSecondUser(pixel.serial);
  const editor = await openEditor(page, service);
  const { button, choose, textbox, versions } = editor;
  const inspector = page.getByRole('region', { name: 'Link element to step' });
  const choosePhone = async (place: Locator) => {
    await place.getByRole('combobox', { name: 'Device' }).click();
    await page.getByRole('option', { name: 'Pixel 8' }).click();
  };
  const pathTo = (words: string) => `//*[@text='${words}']`;
  const pick = async (words: string) => {
    await allowWork(page, () => inspector.getByRole('button', { name: 'Capture screen' }).click());
    await button(words).waitFor();
    // A reading that fails when the user is back from the phone doesn't end the capture.
    service.control.fail('GET /api/mobile-automation/apps', 503, undefined, { times: 1 });
    await page.evaluate(() => dispatchEvent(new Event('focus')));
    await page.getByText('An error occurred while processing').waitFor();
    // A button's empty inner element lies over its words, and takes the click.
    await button(words).click({ force: true });
    await button('Link element to step').click();
    await expect.poll(() => textbox('Selector value').inputValue()).toBe(pathTo(words));
  };

  await button('Add action').click();
  await choose('TC step', 'TC step 1');
  await choose('Step to link', '1 · tap');
  await choosePhone(inspector);
  await pick('I already have an account');
  // The phone is left with the editor. What was picked there can still be saved, as if it had been typed.
  await editor.openTool('Device & SDK check');
  await editor.openTool('Scenario editor');
  await page.keyboard.press('Control+S');
  await editor.isSaved(1);

  await pick('Get started');
  await choosePhone(page.getByRole('region', { name: 'Try step' }));
  await allowWork(page, () => button('Try step').click());
  await page.getByText('Passed', { exact: true }).waitFor();
  await page.getByText('Completed', { exact: true }).waitFor();
  const selectors = () => versions().map(({ definition }) => definition.steps[0]?.selectorValue);
  const picked = ['Get started', 'I already have an account'].map(pathTo);
  expect(selectors().toSorted()).toEqual(picked);

  // What is typed since is tried too, not the version before it.
  await textbox('Selector value').fill('typed');
  await button('Try step').click();
  await expect.poll(() => selectors().toSorted()).toEqual([...picked, 'typed']);
});

test('a test case without a scenario leads to its own, not to the one that is being written', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon', devices: [pixel] });
  const { button, choose, combobox } = await openEditor(page, service);
  const { tab } = shellOf(page);
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  const openFor = async (title: string) => {
    await tab('Test cases').click();
    await page.getByPlaceholder('Search').first().fill(title);
    await page.getByRole('link', { name: title }).click();
    await button('Run test').click();
    await button('Open scenario editor').click();
  };
  await button('Add action').click();
  await page.getByText('First choose the action’s TC step').waitFor();
  await choose('TC step', 'TC step 1');
  await choose('Step to link', '1 · tap');
  await page.getByText('Clear “Step to link” to continue here').waitFor();

  await openFor(testCase);
  await page.getByText('Automation actions: 1').waitFor();
  expect(await question.count()).toBe(0);
  await openFor(unwritten);
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor({ state: 'detached' });
  expect(await combobox('Test case').inputValue()).toBe(testCase);
  await openFor(unwritten);
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => combobox('Test case').inputValue()).toBe(unwritten);
  await page.getByText('Automation actions: 0').waitFor();
});
