import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import { allowLocalAddress, startWebRun } from '../../e2e/web-runs/web-run.fixture.ts';
import { findChromeExecutable } from '../../main/web-runs/browser/worker/find-chrome-executable.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { SUPPORTED_LANGUAGES } from '../../shared/contracts/languages.ts';
import { makePackages } from '../package/make-packages.ts';
import { people } from '../service/sample/people.ts';
import { type Service, startService } from '../service/service.ts';
import { readStart, watchRuns } from '../service/web-run-start.fixture.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { startTestedSite } from '../tested-site/site.ts';
import { needChromium } from './need-chromium.ts';

declare const desktopBridge: DesktopBridge;

/**
 * Packs the application for Linux around an empty Electron, and uses the packed files on the stand-in: signs in and
 * runs a web test. Everything lies outside this folder, so that nothing of it can fill in for what was not packed.
 */
needChromium();
const folder = mkdtempSync(join(tmpdir(), 'vostrel-package-'));
const site = await startTestedSite();
const service = await startService({ testedSite: site.origin });
try {
  const packages = join(folder, 'packages');
  await makePackages({
    settings: { vostrelServerUrl: service.origin },
    packages,
    electron: writeEmptyElectron(join(folder, 'electron')),
    options: ['--linux', '--x64', '--dir'],
  });
  const resourcesFolder = join(packages, 'linux/linux-unpacked/resources');
  const applicationFolder = join(resourcesFolder, 'app.asar');
  openArchive(applicationFolder);
  // The stand-in has an updater of its own; the packed one has to find all that it needs.
  createRequire(join(applicationFolder, 'package.json'))('electron-updater');

  const { page, desktop, stop } = await openApplication({
    service,
    applicationFolder,
    resourcesFolder,
    main: join(applicationFolder, 'dist/main/index.mjs'),
    packaged: true,
    // Only the package description is left to name the server.
    environment: { VOSTREL_SERVER_URL: '' },
  });
  try {
    assert.equal((await desktop.tray()).isEmpty, false, 'The icons are packed');
    await desktop.setSystemBrowser({ person: people.seoyeon.name });
    await page.getByRole('button', { name: 'Sign in' }).click();
    await page.getByRole('tab', { name: 'Settings' }).waitFor();
    console.log('The packed application starts, and signs in at the server that its description names');

    if (await hasChrome()) await tryWebTest(page, service);
    else console.log('No web test was tried: a package runs them in Google Chrome, which is not installed');
  } finally {
    await stop();
  }
} finally {
  await Promise.all([service.stop(), site.stop()]);
  removeFolder(folder);
}

function hasChrome(): Promise<boolean> {
  return findChromeExecutable({ channel: 'chrome' }).then(
    () => true,
    () => false,
  );
}

async function tryWebTest(page: Page, service: Service): Promise<void> {
  const { request } = await readStart(service, '/');
  const runs = watchRuns(service);
  await allowLocalAddress(page, () => startWebRun(page, request));
  const state = () => page.evaluate(() => desktopBridge.getWebRunState());
  while (['RUNNING', 'STOPPING'].includes((await state()).status)) await setTimeout(100);
  assert.deepEqual(
    runs().map(({ verdict, cleanupConfirmed }) => ({ verdict, cleanupConfirmed })),
    [{ verdict: 'PASSED', cleanupConfirmed: true }],
  );
  console.log('Its helper programs run a web test');
}

/** As much of Electron as the packing looks at: a program with fuses to set, and the languages to choose from. */
function writeEmptyElectron(folder: string): string {
  mkdirSync(join(folder, 'locales'), { recursive: true });
  for (const language of SUPPORTED_LANGUAGES) {
    writeFileSync(join(folder, `locales/${language === 'en' ? 'en-US' : language}.pak`), '');
  }
  writeFileSync(join(folder, 'electron'), 'dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x0810110001');
  return folder;
}

/** Only Electron reads files within an archive; for the stand-in a folder of the same name takes its place. */
function openArchive(archive: string): void {
  const asar = join(import.meta.dirname, '../package/node_modules/@electron/asar/bin/asar.js');
  const { status } = spawnSync(process.execPath, [asar, 'extract', archive, `${archive}.open`], {
    stdio: 'inherit',
  });
  assert.equal(status, 0);
  rmSync(archive);
  renameSync(`${archive}.open`, archive);
}
