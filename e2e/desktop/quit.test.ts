import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import type { RemoteControls } from '../../dev/shell/launch.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';
import { shellOf } from './shell.fixture.ts';

declare const desktopBridge: DesktopBridge;

async function startTyping() {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon', packaged: true });
  await shellOf(page).button('Project settings').click();
  const description = page.getByLabel('Project description');
  await description.fill('Night ferries');
  // What the page has told the main process before arrives before this.
  await page.evaluate(() => desktopBridge.ping());
  return { page, desktop, service, description };
}

const isAsked = (desktop: RemoteControls) =>
  vi.waitFor(async () =>
    expect(await desktop.openMessageBoxes()).toMatchObject([{ message: 'Unsaved changes' }]),
  );
const hasEnded = (desktop: RemoteControls) =>
  vi.waitFor(() => expect(desktop.windows()).rejects.toThrow('The application has ended'));

test('whoever quits over a half-typed text is asked once, wherever they do it', async () => {
  const { page, desktop, service, description } = await startTyping();
  const refused = page.waitForEvent('requestfailed');
  await page.evaluate(() => {
    location.href = 'https://elsewhere.example/';
  });
  await refused;

  const waysOut = [
    () => desktop.pressTray('Quit Vostrel completely'),
    () => desktop.pressMenu('Quit Vostrel'),
    () => desktop.quit(),
  ];
  for (const quit of waysOut) {
    await desktop.closeWindow();
    await quit();
    await isAsked(desktop);
    await desktop.closeWindow();
    for (const quitAgain of waysOut) await quitAgain();
    await isAsked(desktop);
    expect(await desktop.windows()).toMatchObject([{ isVisible: true, isFocused: true }]);
    await desktop.answerMessageBox('Cancel');
  }
  expect(await description.inputValue()).toBe('Night ferries');

  // The text now waits until its user has signed in again.
  service.control.expireSessions('seoyeon');
  await shellOf(page).button('Sign in').waitFor();
  await desktop.quit();
  await isAsked(desktop);
  await desktop.answerMessageBox('Discard changes');
  await hasEnded(desktop);
});

test('whoever quits is asked about all that would be lost, also behind another tool', async () => {
  const { page, desktop } = await startApplication({
    signedIn: 'seoyeon',
    display: { width: 1600, height: 900 },
  });
  const { tab, button, openTool } = shellOf(page);
  const quitIsAsked = async () => {
    // What the page has told the main process before arrives before this.
    await page.evaluate(() => desktopBridge.ping());
    await desktop.quit();
    await isAsked(desktop);
    await desktop.answerMessageBox('Cancel');
  };
  const leave = async () => {
    await tab('Milestones').click();
    await button('Discard changes').click();
  };
  await tab('Test cases').click();
  await button('Create with AI').click();
  await page.getByLabel('What should be tested?').fill('Everything that can go wrong');
  await quitIsAsked();
  await leave();

  await tab('Test cases').click();
  await page.getByRole('button', { name: 'Test case details panel' }).first().click();
  await page.getByRole('complementary').getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Title', exact: true }).fill('A wrong code locks the form');
  await quitIsAsked();
  await leave();

  await openTool('Scenario editor');
  const choose = async (field: string, option: string) => {
    await page.getByRole('combobox', { name: field, exact: true }).click();
    await page.getByRole('option', { name: option }).first().click();
  };
  await choose('Project', '달무리');
  await choose('Test case', '틀린 인증번호');
  await choose('App', 'Android');
  await button('Add action').click();
  await openTool('Overview');
  await quitIsAsked();
  await openTool('Scenario editor');
  const steps = page.getByRole('listbox', { name: 'Automation actions' });
  await steps.press('Delete');
  await expect.poll(() => steps.getByRole('option').count()).toBe(0);
  await page.evaluate(() => desktopBridge.ping());
  await desktop.quit();
  await hasEnded(desktop);
});

test('whoever has written nothing, or saved it behind another tool, quits without a question', async () => {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon' });
  const { button, openTool, isAt } = shellOf(page);
  const saving = 'POST /api/mobile-automation/scenarios';
  await isAt('달무리 Dalmuri');
  await openTool('Scenario editor');
  for (const [field, option] of [
    ['Project', '달무리'],
    ['Test case', '틀린 인증번호'],
    ['App', 'Android'],
  ] as const) {
    await page.getByRole('combobox', { name: field, exact: true }).click();
    await page.getByRole('option', { name: option }).first().click();
  }
  await button('Add action').click();
  for (const key of ['ArrowDown', 'Enter']) await page.getByRole('combobox', { name: 'TC step' }).press(key);
  await page.getByRole('textbox', { name: 'Selector value' }).fill('email');
  const answer = Promise.withResolvers<void>();
  service.control.delay(saving, answer.promise);
  await page.keyboard.press('Control+S');
  await vi.waitFor(() => expect(service.control.requests(saving)).toHaveLength(1));
  await openTool('Overview');
  answer.resolve();
  await page.getByText('Saved immutable version').waitFor({ state: 'attached' });

  service.control.expireSessions('seoyeon');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await button('Sign in').waitFor();
  await page.evaluate(() => desktopBridge.ping());
  await desktop.quit();
  await hasEnded(desktop);
});

test('text in a dialog is in sight again after a new sign-in, and no concern of anybody else', async () => {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  const name = page.getByRole('dialog').getByLabel('Name');
  const signInAs = async (person: string) => {
    service.control.expireSessions('seoyeon');
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await desktop.setSystemBrowser({ person });
    await button('Sign in').click();
  };
  await tab('Milestones').click();
  await button('New test plan').click();
  await name.fill('Night ferries');
  await signInAs('seoyeon');
  await name.waitFor();
  expect(await name.inputValue()).toBe('Night ferries');

  await signInAs('Emma');
  await tab('Milestones').waitFor();
  await desktop.quit();
  await hasEnded(desktop);
});

test('an update asks when its restart is wanted, and installs by itself once the text is saved', async () => {
  const { page, desktop } = await startTyping();
  const { button } = shellOf(page);
  const told = (call: string) => vi.waitFor(async () => expect(await desktop.updaterCalls()).toContain(call));
  await told('check');
  await desktop.updaterReports('update-available', { version: '9.0.0' });
  await button('Download update').click();
  await told('download');
  await desktop.updaterReports('update-downloaded');

  await button('Install and restart').click();
  await isAsked(desktop);
  await desktop.answerMessageBox('Cancel');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await button('Save').last().click();
  await told('install silently and start again');
  expect(await desktop.openMessageBoxes()).toEqual([]);
});

test.each<[string, (desktop: RemoteControls, page: Page) => Promise<unknown>]>([
  ['a log-out', (desktop) => desktop.endSystemSession()],
  ['a signal', (desktop) => desktop.terminate()],
  [
    'a page that failed',
    async (desktop) => {
      await desktop.answerMessageBox('Cancel');
      await desktop.killPage();
      await vi.waitFor(() => desktop.answerMessageBox('Quit Vostrel'));
    },
  ],
  [
    'a quit after a reload',
    async (desktop, page) => {
      await desktop.answerMessageBox('Cancel');
      await page.reload();
      await desktop.quit();
    },
  ],
])('%s ends the application whatever was typed, also while the question stands', async (_end, end) => {
  const { desktop, page } = await startTyping();
  await desktop.quit();
  await isAsked(desktop);
  await end(desktop, page);
  await hasEnded(desktop);
});

test('an export on its way into its file is not cut off without a question', async () => {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  const route = 'GET /exports/:projectId/:format/:filename';
  const isReady = Promise.withResolvers<void>();
  service.control.delay(route, isReady.promise);
  await button('Project settings').click();
  await tab('Data management').click();
  await button('Excel (.xlsx)').click();
  await vi.waitFor(() => expect(service.control.requests(route)).toHaveLength(1));

  await desktop.quit();
  await isAsked(desktop);
  await desktop.answerMessageBox('Cancel');
  isReady.resolve();
  await vi.waitFor(async () => expect(await desktop.downloads()).toHaveLength(1));
  await desktop.quit();
  await hasEnded(desktop);
});
