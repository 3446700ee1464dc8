/*
 * Checks what the shell does around the page: hiding and showing the window, recovering a dead
 * page, refusing foreign senders and addresses, saving exports and reporting a failed start. Most
 * tests go through startApplication and work from two sides, with the page for what a person sees
 * and the desktop controls for what the main process and the system do. Effects cross process
 * borders and arrive late, so many checks are repeated until they hold.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { launchShell } from '../../dev/shell/launch.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { startApplication } from '../harness/start-application.ts';
import { shellOf } from './shell.fixture.ts';

const service = { sample: 'empty' } as const;

test('closing hides the window, and the tray and a second start bring it back as it was', async () => {
  const { page, desktop, startAgain } = await startApplication({ service, signedIn: 'emma' });
  // Arrays are compared by length as well, so this also says that there is exactly one window.
  const isVisible = async (expected: boolean) =>
    vi.waitFor(async () => expect(await desktop.windows()).toMatchObject([{ isVisible: expected }]));
  await isVisible(true);
  // The title is changed only in the living document. A reload or a new page would lose it, so
  // finding it at the end shows that the same page was kept through both returns.
  await page.evaluate(() => {
    document.title = 'Still the same page';
  });

  await desktop.closeWindow();
  await isVisible(false);
  await desktop.doubleClickTray();
  await isVisible(true);

  await desktop.closeWindow();
  await isVisible(false);
  // The second start comes back with 0, and the window that appears is still the one of the first,
  // as the title shows.
  expect(await startAgain()).toBe(0);
  await isVisible(true);
  expect(await page.title()).toBe('Still the same page');
});

test('a window that was hidden on a display that is gone opens where there is one', async () => {
  const { desktop } = await startApplication({ service, signedIn: 'emma', platform: 'win32' });
  const isAt = (x: number, isVisible: boolean) =>
    vi.waitFor(async () => expect(await desktop.windows()).toMatchObject([{ isVisible, bounds: { x } }]));
  await isAt(8, true);
  await desktop.closeWindow();
  // The window has to be hidden before the display goes, so that its place can only be put right
  // when it is shown again.
  await isAt(8, false);
  await desktop.exchangeDisplay({ x: -1280, y: 0, width: 1280, height: 800 });
  await desktop.doubleClickTray();
  // The window stood 8 from the left, and the new display begins at -1280. The same distance there
  // gives -1280 + 8 = -1272.
  await isAt(-1272, true);
});

test('a page whose process dies is asked about once and can be loaded again', async () => {
  const application = await startApplication({ service, signedIn: 'emma' });
  const { desktop, page } = application;
  await page.getByRole('tab', { name: 'Settings' }).waitFor();

  await desktop.killPage();
  await vi.waitFor(async () => expect(await desktop.openMessageBoxes()).toHaveLength(1));
  await desktop.answerMessageBox('Try again');
  // The page from the start belonged to the process that died, so the test goes on with the one
  // that reconnect returns.
  const reloaded = await application.reconnect();
  await reloaded.getByRole('tab', { name: 'Settings' }).waitFor();
});

test('the page stays where it is, and the main process answers nobody else', async () => {
  const { page, desktop } = await startApplication({ service, signedIn: 'emma' });
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  await page.evaluate(() => {
    location.href = 'https://elsewhere.example/';
  });
  await page.getByRole('tab', { name: 'Settings' }).waitFor();

  const refused = 'Untrusted desktop IPC sender';
  // Each request names one thing that differs from the real page, first the frame and then the
  // address. Either has to be enough for a refusal.
  await expect(desktop.requestAs({ frame: 'sub-frame' }, 'auth:get-session')).rejects.toThrow(refused);
  await expect(
    desktop.requestAs({ address: 'https://elsewhere.example/' }, 'auth:get-session'),
  ).rejects.toThrow(refused);
});

test('what slips into the page as markup runs no script and reaches no file server', async () => {
  const { page } = await startApplication({ service });
  const outcome = await page.evaluate(
    async (address) => {
      const markup = `<img src="${address}" onerror="document.title = 'Taken'">`;
      document.body.insertAdjacentHTML('beforeend', markup);
      // The listeners are added in the same run of the script as the image. Its events come in a
      // later task, so none can be missed.
      return new Promise<string>((resolve) => {
        for (const event of ['load', 'error'])
          document.body.lastElementChild?.addEventListener(event, () => resolve(event));
      });
    },
    new URL('../../build/icons/tray.png', import.meta.url).href,
  );
  // The image has to fail for the title to prove anything, because its error event is what would
  // run the inline handler. That handler came with the markup, before the listener that resolves
  // the promise, so it would already have changed the title by now.
  expect(outcome).toBe('error');
  expect(await page.title()).toBe('Vostrel');
});

test('on macOS the window leaves the full screen before it hides, and a log-out is not held up', async () => {
  const { desktop } = await startApplication({ service, signedIn: 'emma', platform: 'darwin' });
  // macOS colours a template image itself, to suit a light or a dark menu bar.
  expect(await desktop.tray()).toMatchObject({ isTemplate: true });
  await desktop.fillScreen();
  await desktop.closeWindow();
  await vi.waitFor(async () =>
    expect(await desktop.windows()).toMatchObject([{ isVisible: false, isFullScreen: false }]),
  );
  // Closing only hides the window, but the end of the system session must not be turned into
  // hiding, or this application would hold up the log-out.
  expect(await desktop.endSystemSession()).toBe(true);
});

test('on macOS the strip that moves the window leaves the buttons over it alone', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon', platform: 'darwin' });
  /** A strip takes every click within it, however deep it lies, unless something is left out of it. */
  const findRegions = (target: Element) => {
    // This function is sent to the page as text and runs there, so it can use nothing from the
    // test around it. An area counts as leaving the target out only if it covers the target on all
    // four sides; a partial cover would leave an edge that moves the window instead of taking the
    // click.
    const { top, left, right, bottom } = target.getBoundingClientRect();
    const regions = (kind: string) =>
      [...document.querySelectorAll('*')]
        .filter((element) => getComputedStyle(element).getPropertyValue('-webkit-app-region') === kind)
        .map((element) => element.getBoundingClientRect());
    return {
      isUnderStrip: regions('drag').some((strip) => strip.bottom > top && strip.right > left),
      isLeftOut: regions('no-drag').some(
        (area) => area.top <= top && area.bottom >= bottom && area.left <= left && area.right >= right,
      ),
    };
  };
  const { button, tab } = shellOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await button('Device & app tools').click();
  const close = page.getByRole('dialog').getByRole('button', { name: 'Close' });
  // The button must really lie under a strip, or being left out of it would say nothing.
  expect(await close.evaluate(findRegions)).toEqual({ isUnderStrip: true, isLeftOut: true });
});

/**
 * Electron allows one handler for each channel. A module that takes this channel first makes the
 * next registration of it throw.
 */
const takesChannel = `import { ipcMain } from 'electron'; ipcMain.handle('app:get-version', () => '')`;

// The first entry of each row only completes the name of the test. The second is spread into the
// launch options, where it brings in either an address that is no valid URL or the module that
// takes the channel.
test.each([
  ['while it loads', { environment: { VOSTREL_DEV_SERVER_URL: 'nowhere' } }],
  ['once the shell is ready', { modules: [`data:text/javascript,${takesChannel}`] }],
])('a start that fails %s says so and ends', async (_moment, fault) => {
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-start-'));
  const { controls, ended, kill } = launchShell({
    main: join(import.meta.dirname, '../../dist/main/index.mjs'),
    applicationFolder: join(import.meta.dirname, '../..'),
    profile,
    locale: 'ko-KR',
    ...fault,
  });
  // The process has to be gone before its profile is removed, as it could still be writing there.
  // Killing it also covers a test that failed before the message was answered.
  onTestFinished(async () => {
    kill();
    await ended;
    removeFolder(profile);
  });
  // The message and the name of the button follow the locale given above.
  const message = 'Vostrel을 시작하지 못했습니다.';
  const isAsked = async () => expect(await controls.openMessageBoxes()).toMatchObject([{ message }]);
  await vi.waitFor(isAsked);
  await controls.answerMessageBox('Vostrel 종료');
  expect(await ended).toBe(1);
});

test('links lead to the system only where they name a page or a mail', async () => {
  const { page, desktop } = await startApplication({ service });
  const addresses = ['http://one.example/', 'mailto:emma@one.example', 'https://one.example/'];
  await page.evaluate(
    (links) => {
      for (const link of links) {
        // A link with this target asks for a new window, so the page itself stays and can click
        // the next one.
        const anchor = Object.assign(document.createElement('a'), { href: link, target: '_blank' });
        document.body.append(anchor);
        anchor.click();
      }
    },
    ['file:///etc/passwd', 'vscode://file/etc/passwd', ...addresses],
  );
  // The whole list is compared. The two refused links were clicked first, so if one of them were
  // passed on, the list would not match.
  await vi.waitFor(async () => expect(await desktop.addressesOpened()).toEqual(addresses));
});

test('any Linux desktop keeps the session in its keyring, and the gate says when there is none', async () => {
  const environment = { XDG_CURRENT_DESKTOP: 'sway' };
  const { page } = await startApplication({ service, signedIn: 'emma', environment });
  await page.getByRole('tab', { name: 'Settings' }).waitFor();

  const gate = await startApplication({ service });
  // This is Electron's name for the Linux store that works without a keyring.
  await gate.desktop.setKeychain('basic_text');
  await gate.page.getByRole('button', { name: 'Sign in' }).click();
  await gate.page.getByText('keyring, which keeps your sign-in safe, is missing').waitFor();
});

test('an export is saved where the person wants it, also after they first thought better of it', async () => {
  const { page, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  await button('Project settings').click();
  await tab('Data management').click();
  const name = expect.stringMatching(/Dalmuri\.xlsx$/);
  // Cancelling comes first, so the second round shows that a refused dialog does not spoil the
  // next export. Only the latest download is looked at, as the list goes on growing.
  for (const [isCancelled, outcome] of [
    [true, { error: 'Error: Cancelled' }],
    [false, { file: name }],
  ] as const) {
    await desktop.cancelSaveDialogs(isCancelled);
    await button('Excel (.xlsx)').click();
    await vi.waitFor(async () => expect((await desktop.downloads()).at(-1)).toMatchObject(outcome));
    await page.getByText('Download started.').waitFor();
  }
});

test('only a development run keeps its data where it is told', async () => {
  const elsewhere = mkdtempSync(join(tmpdir(), 'vostrel-elsewhere-'));
  onTestFinished(() => removeFolder(elsewhere));
  const options = { service, signedIn: 'emma', environment: { VOSTREL_USER_DATA: elsewhere } } as const;
  const development = await startApplication(options);
  // Both runs are given a session and the same empty folder. The development run looks in that
  // folder and finds nobody signed in, while the packaged one passes over the variable and finds
  // its session.
  await development.page.getByRole('button', { name: 'Sign in' }).waitFor();
  const installed = await startApplication({ ...options, packaged: true });
  await installed.page.getByRole('tab', { name: 'Settings' }).waitFor();
});
