/*
 * Drives a real shell application to check the window that asks for permission before work on a
 * device or a web run. The main page asks through desktopBridge, a second window puts the
 * question, and the pending reply settles with a ticket, a cancellation or a run status. Several
 * tests share the application started in beforeAll, so a test must not leave its question open for
 * the next one. Tests that need other launch options start and stop an application of their own.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type LaunchOptions, launchShell, type RemoteControls } from '../../dev/shell/launch.ts';
import { drivePages } from '../../dev/test/drive-pages.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import type { ConsentBridge } from '../../shared/contracts/channels/consent-bridge.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import type { AutomationConsentRequest } from '../../shared/contracts/devices/automation-consent.ts';
import type { WebRunStartRequest } from '../../shared/contracts/web-runs/web-run-state.ts';

/**
 * Both bridges exist only inside the pages. These declarations give types to the functions handed
 * to evaluate, which run there and not in the test process.
 */
declare const desktopBridge: DesktopBridge;
declare const automationConsent: ConsentBridge<object>;

type Consent = { main: Page; context: BrowserContext; desktop: RemoteControls; stop(): Promise<void> };

const runTests: AutomationConsentRequest = {
  deviceId: 'emulator-5554',
  platform: 'android',
  purpose: 'worker',
  language: 'en',
};
/**
 * Checks the shape only: 36 characters, the length of a UUID with its 32 hex digits and 4 hyphens.
 */
const ticket = expect.stringMatching(/^[0-9a-f-]{36}$/);
const cancelled = expect.stringContaining('AUTOMATION_CONSENT_CANCELLED');

async function startConsent(options: Partial<LaunchOptions> = {}): Promise<Consent> {
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-consent-'));
  // The options are spread last, so a caller can replace any default. The folder that stop removes
  // is still the one made above.
  const { controls: desktop, ended } = launchShell({
    main: join(import.meta.dirname, 'consent-application.fixture.ts'),
    applicationFolder: join(import.meta.dirname, '../..'),
    profile,
    ...options,
  });
  const { browser, context } = await drivePages(desktop);
  // The first page may have opened before or after the connection was made, so both cases are
  // covered. Waiting for its text keeps tests from asking before the page has rendered.
  const main = context.pages()[0] ?? (await context.waitForEvent('page'));
  await main.getByText('Guide').waitFor();
  return {
    main,
    context,
    desktop,
    // The order matters: the profile folder is removed only once the process has ended, since
    // until then it could still be writing there.
    async stop() {
      await desktop.quit();
      await ended;
      await browser.close();
      removeFolder(profile);
    },
  };
}

/**
 * The catch runs inside the page and turns a refusal into its message, so a reply can stay pending
 * without rejecting and be compared as a string later. The outer promise still rejects when the
 * page itself goes away.
 */
const askFor = ({ main }: Consent, request: AutomationConsentRequest) =>
  main.evaluate(
    (request) => desktopBridge.requestAutomationConsent(request).catch((error: Error) => error.message),
    request,
  );
/**
 * The request is empty behind a cast, so the names and addresses shown in the question cannot come
 * from this call.
 */
const startWebRun = ({ main }: Consent) =>
  main.evaluate(() => desktopBridge.startWebRun({} as WebRunStartRequest));

/** The window that opens next, once it shows its question. */
async function nextQuestion({ context }: Consent): Promise<Page> {
  // Hears only windows that open from now on. Callers therefore start the request without awaiting
  // it and call this straight afterwards; awaiting the reply first would wait for an answer nobody
  // has given.
  const question = await context.waitForEvent('page');
  await question.getByRole('dialog').waitFor();
  return question;
}

/** The window may close before the click has been reported as done. */
async function tickAndAllow(question: Page): Promise<void> {
  await question.getByRole('checkbox').check();
  await question
    .getByRole('button', { name: 'Allow' })
    .click()
    .catch(() => {});
}

let consent: Consent;
beforeAll(async () => {
  consent = await startConsent();
});
afterAll(() => consent.stop());

/**
 * Retries because a window may still be closing when the reply arrives. The one-element array also
 * fixes the count, so a leftover question fails the check.
 */
const onlyMainWindow = () =>
  vi.waitFor(async () =>
    expect(await consent.desktop.windows()).toMatchObject([{ isVisible: true, isFocused: true }]),
  );

test('work on a device is allowed by reading, ticking and allowing, and by nobody but that window', async () => {
  const reply = askFor(consent, { ...runTests, purpose: 'inspect', projectId: 'project-1', appId: 'app-1' });
  const question = await nextQuestion(consent);
  for (const text of ['Pixel 9', 'Dalmuri Market', 'Open the selected app', 'Helper apps may remain'])
    await question.getByText(text).waitFor();
  expect(await question.evaluate(() => 'desktopBridge' in globalThis)).toBe(false);
  // A second request is turned down at once while a question is open; it is neither queued nor
  // given a window.
  expect(await askFor(consent, runTests)).toContain('AUTOMATION_CONSENT_BUSY');

  // The main window is listed first, so the second entry is the question. Its address alone must
  // not be enough to read the question, nor must a sub-frame be.
  const [, { address = '' } = {}] = await consent.desktop.windows();
  const untrusted = 'Untrusted consent sender';
  const read = 'automation-consent:read';
  await expect(consent.desktop.requestAs({ address }, read)).rejects.toThrow(untrusted);
  await expect(consent.desktop.requestAs({ frame: 'sub-frame' }, read, undefined, 1)).rejects.toThrow(
    untrusted,
  );

  expect(await question.getByRole('button', { name: 'Allow' }).isDisabled()).toBe(true);
  // Happens before the tick, so ticking and allowing must also work after the window has been
  // covered.
  await consent.desktop.coverWindow();
  await tickAndAllow(question);
  expect(await reply).toEqual(ticket);
  await onlyMainWindow();
});

// Each row is one way to end an open question, and all must give the same cancellation. The rows
// read the shared application inside functions because the table is built before beforeAll has
// assigned it. In the calls that take an index, 0 is the main window and 1 the question.
test.each<[string, (question: Page) => Promise<unknown>]>([
  ['pressing Enter too early', (question) => question.keyboard.press('Enter')],
  ['Escape', (question) => question.keyboard.press('Escape')],
  ['the close button', (question) => question.getByRole('button', { name: 'Cancel' }).first().click()],
  [
    'allowing without the tick',
    (question) =>
      question.evaluate(async () => {
        // Goes past the disabled button and sends the decision directly, with the id of the open
        // question, so the missing tick must be noticed by the receiver and not just by the page.
        const { id } = await automationConsent.read();
        await automationConsent.decide({ id, checked: false, approved: true });
      }),
  ],
  ['closing the window', () => consent.desktop.closeWindow(1)],
  ['the end of its page', () => consent.desktop.killPage(1)],
  ['hiding the main window', () => consent.desktop.closeWindow(0)],
  [
    'a login that began meanwhile',
    async (question) => {
      // The void keeps evaluate from waiting for the login, which is still under way when the
      // question is properly ticked and allowed. The reply must be a cancellation all the same.
      await consent.main.evaluate(() => void desktopBridge.startLogin());
      await tickAndAllow(question);
    },
  ],
])('%s refuses', async (_way, refuse) => {
  const reply = askFor(consent, runTests);
  const question = await nextQuestion(consent);
  // As above, the window may be gone first.
  await refuse(question).catch(() => {});
  expect(await reply).toEqual(cancelled);
  // Undoes what the login row and the hidden main window leave behind. It runs after every row, so
  // that each starts from the same state.
  await consent.main.evaluate(() => desktopBridge.cancelLogin());
  await consent.desktop.activate();
  await onlyMainWindow();
});

test('a question ends with the page that asked it', async () => {
  // Reloading destroys the page context that held the promise, so the catch inside askFor cannot
  // run. This outer one turns the lost call into a value to compare.
  const reply = askFor(consent, runTests).catch(() => 'nobody waits any more');
  await nextQuestion(consent);
  await consent.main.reload();
  expect(await reply).toBe('nobody waits any more');
  await onlyMainWindow();

  // Asking again shows that the abandoned question no longer blocks others: a busy answer would
  // open no window, and nextQuestion would time out.
  const next = askFor(consent, runTests);
  await (await nextQuestion(consent)).keyboard.press('Escape').catch(() => {});
  expect(await next).toEqual(cancelled);
});

test.each<[string, Partial<LaunchOptions>]>([
  ['Wayland, where windows never get ready to show', { environment: { XDG_SESSION_TYPE: 'wayland' } }],
  ['macOS, where windows have no menu', { platform: 'darwin' }],
])('both windows show themselves on %s', async (_system, options) => {
  const elsewhere = await startConsent(options);
  const reply = askFor(elsewhere, runTests);
  const question = await nextQuestion(elsewhere);
  // Only visibility is required here, of both windows, and not focus as in onlyMainWindow.
  await vi.waitFor(async () =>
    expect(await elsewhere.desktop.windows()).toMatchObject([{ isVisible: true }, { isVisible: true }]),
  );
  await question.keyboard.press('Escape').catch(() => {});
  expect(await reply).toEqual(cancelled);
  await elsewhere.stop();
});

test('a question that nobody answers is refused in the end', async () => {
  const impatient = await startConsent({ environment: { PATIENCE_MS: '300' } });
  // Nobody touches the question, so the reply has to settle by itself. The window count is then
  // read once without retrying, so the question must be gone by the time the refusal arrives.
  expect(await askFor(impatient, runTests)).toEqual(cancelled);
  expect(await impatient.desktop.windows()).toHaveLength(1);
  await impatient.stop();
});

test('a web run names the local addresses it wants, and takes its question along when it stops', async () => {
  const run = startWebRun(consent);
  const question = await nextQuestion(consent);
  for (const text of ['Staging', 'http://printer.dalmuri.example:8631', '192.168.0.31'])
    await question.getByText(text, { exact: true }).waitFor();
  await tickAndAllow(question);
  expect(await run).toMatchObject({ status: 'IDLE' });

  // Stopping the run must close its open question and resolve the pending start with an error
  // code. A rejection would fail the test, as startWebRun catches nothing.
  const stopped = startWebRun(consent);
  await nextQuestion(consent);
  await consent.main.evaluate(() => desktopBridge.stopWebRun());
  expect(await stopped).toEqual({ ok: false, errorCode: 'LOCAL_APPROVAL_INVALID' });
  await onlyMainWindow();
});
