/*
 * Follows a tester on a simulated Windows from missing tools to a web run that passes. The tools
 * are supplied while the application runs: first adb, which the open guide has to notice, then a
 * browser. The browser is a script that is rewritten midway, so the run that fails for lack of one
 * has to come before the second install. What became of the runs is read from the service.
 */
import { chmodSync, mkdtempDisposableSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { readStart, watchRuns } from '../../dev/service/web-run-start.fixture.ts';
import { findChromium } from '../../dev/shell/chromium/find-chromium.ts';
import { testLimitMs } from '../../dev/test/time-limits.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowLocalAddress, startWebRun } from '../web-runs/web-run.fixture.ts';
import { shellOf } from './shell.fixture.ts';

declare const desktopBridge: DesktopBridge;

const windowsTools = join(import.meta.dirname, '../../dev/shell/windows');

test('on Windows a tester learns what is missing, and goes on once it is there', async () => {
  // The folder is removed when the test function is left, also when it fails.
  using folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-windows-'));
  const browser = join(folder.path, 'chrome.exe');
  const install = (script: string) => {
    writeFileSync(browser, `#!/bin/sh\n${script}\n`);
    chmodSync(browser, 0o755);
  };
  install('exit 1');
  const { page, service, devices } = await startApplication({
    signedIn: 'seoyeon',
    platform: 'win32',
    devices: [pixel],
    environment: {
      PATH: [windowsTools, process.env.PATH].join(delimiter),
      VOSTREL_WEB_BROWSER: browser,
    },
  });
  const { tab, button } = shellOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await button("Don't see your device? View connection guide").click();
  const guide = page.getByRole('dialog', { name: 'Real device connection guide' });
  await guide.getByText('Install Android Studio').waitFor();
  // Counting does not wait, so it has to follow the line above, which shows that the guide has its
  // content.
  expect(await guide.getByText('Start with a virtual device first').count()).toBe(0);
  const { ANDROID_SDK_ROOT: sdk } = devices.environment;
  // A relative target is resolved from the folder of the link, so adb.exe leads to the adb beside
  // it.
  symlinkSync('adb', join(sdk, 'platform-tools/adb.exe'));
  await guide.getByText('Found Pixel 8.').waitFor();
  await guide.getByText('Install Android Studio').waitFor({ state: 'hidden' });
  await page.keyboard.press('Escape');

  const runs = watchRuns(service);
  const { request } = await readStart(service, '/');
  // The application returns to IDLE without an error code even after a run that failed. The reason
  // is kept in the service's records, which is why runs() is checked next.
  const ended = () =>
    vi.waitFor(
      async () => {
        const state = await page.evaluate(() => desktopBridge.getWebRunState());
        expect(state).toMatchObject({ status: 'IDLE', cleanupConfirmed: true, errorCode: null });
      },
      { timeout: testLimitMs / 2 },
    );
  await allowLocalAddress(page, () => startWebRun(page, request));
  await ended();
  expect(runs()).toMatchObject([{ errorCode: 'BROWSER_UNAVAILABLE', cleanupConfirmed: true }]);

  // Chromium does not start as root with its sandbox on. With exec it takes the place of the
  // shell, so a signal sent to the script's process reaches the browser itself.
  const isRoot = process.getuid?.() === 0;
  install(`exec '${findChromium()}' ${isRoot ? '--no-sandbox' : ''} "$@"`);
  // A computer with too much to do may end a run before its verdict. Its tester then starts it again.
  for (let tries = 0; tries < 5 && runs().every(({ status }) => status === 'ERROR'); tries += 1) {
    await startWebRun(page, request);
    await ended();
  }
  expect(runs().map(({ verdict }) => verdict)).toContain('PASSED');
  // Only the run before the second install may lack a browser. A repeated run that ended in an
  // error must have had another reason.
  expect(runs().filter(({ errorCode }) => errorCode === 'BROWSER_UNAVAILABLE')).toHaveLength(1);
});
