/*
 * Starts the application on a profile whose stored files are all damaged in one way, and checks
 * that it still does its work. The damages form a table, and both tests run once for each entry.
 * damagedProfile writes the files before the application starts, so it meets them on its first
 * read. The first test goes from signing in through a phone run and a web run to signing out, and
 * the second lets an update install itself.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { DevelopmentKeychain } from '../../dev/shell/safe-storage.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { openAccount } from '../harness/account.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { looks, workerOf } from '../mobile-runs/mobile-worker.fixture.ts';
import { allowLocalAddress } from '../web-runs/web-run.fixture.ts';
import { refused } from './refused-files.fixture.ts';

/**
 * Names without their ending, which is added when they are written. A stored file that is missing
 * from this list is not damaged, so a new one has to be added here to be covered.
 */
const storedFiles = [
  'desktop-session',
  'agent-session',
  'agent-revocations',
  'ios-signing',
  'mobile-qa-secrets',
  'android-helper-baselines',
  'discovery-owner',
  'web-run-state',
  'web-qa-credentials',
  'web-local-approvals',
];

type Damage = (path: string, keychain: DevelopmentKeychain) => void;

/**
 * Encrypts with the profile's own keychain, so the file can be decrypted and only its content is
 * wrong.
 */
const encrypted =
  (text: string): Damage =>
  (path, keychain) =>
    writeFileSync(path, keychain.encryptString(text));

/**
 * The entries fail at different depths: bytes without their first nine, plain text where encrypted
 * text belongs, a file that the preloaded fixture deals with, an unknown version under either
 * field name, and a key that is gone.
 */
const damages: [string, Damage][] = [
  [
    'half there',
    (path, keychain) => writeFileSync(path, keychain.encryptString('{"version":1}').subarray(9)),
  ],
  ['rubbish', (path) => writeFileSync(path, 'rubbish')],
  ['unreadable', (path) => writeFileSync(path, refused)],
  ['of a newer version', encrypted('{"schemaVersion":99,"version":99}')],
  [
    'of a lost keychain',
    (path) => {
      // The keychain belongs to a folder of its own that is deleted straight after writing, so the
      // profile's keychain is not the one that encrypted the file.
      const lost = mkdtempSync(join(tmpdir(), 'vostrel-lost-'));
      encrypted('{"version":1}')(path, new DevelopmentKeychain(lost));
      rmSync(lost, { recursive: true });
    },
  ],
];

/**
 * Has Node load the fixture before the application's own code. The same fixture supplies the
 * content that marks a file as unreadable.
 */
const environment = { NODE_OPTIONS: `--import=${import.meta.resolve('./refused-files.fixture.ts')}` };

/** A profile in which every stored file is damaged in this way. */
function damagedProfile(damage: Damage): string {
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-damaged-'));
  // Registers the clean-up with the running test, so this function has to be called inside one.
  onTestFinished(() => removeFolder(profile));
  const { userData } = profileLayout(profile);
  // The application has not run on this profile yet, so the folder has to be made before files can
  // be written to it.
  mkdirSync(userData, { recursive: true });
  const keychain = new DevelopmentKeychain(profile);
  for (const name of storedFiles) damage(join(userData, `${name}.enc`), keychain);
  return profile;
}

test.each(damages)(
  'with every stored file %s, the user signs in, tests on a phone and in the browser, and signs out',
  async (_how, damage) => {
    const application = await startApplication({
      profile: damagedProfile(damage),
      devices: [pixel],
      automationEngine: true,
      environment,
    });
    const { page, desktop, service } = application;
    await desktop.setSystemBrowser({ person: 'seoyeon' });
    await page.getByRole('button', { name: 'Sign in' }).click();

    const { openSettings, queue, start, tester } = workerOf(application);
    await openSettings();
    await start();
    const run = await queue(looks(1));
    // Retries until the assertion stops throwing, as the run takes its time.
    await vi.waitFor(async () => expect((await tester.run(run)).overallVerdict).toBe('PASSED'));
    // Polling is stopped, and seen to be stopped, before the web test begins.
    await page.getByRole('button', { name: 'Stop test polling' }).click();
    await page.getByRole('button', { name: 'Start test polling' }).waitFor();

    await openPlan(page, '2.4', 'Lost and found', 'Staging');
    await page
      .getByRole('button', { name: 'Whoever lost something reports it without an account', exact: true })
      .click();
    await page.getByRole('button', { name: 'Run with AI' }).click();
    const dialog = page.getByRole('dialog', { name: 'Run with AI' });
    await dialog.getByRole('checkbox', { name: 'I reviewed the targets' }).check();
    // The click is handed over as a function, so that the helper decides when it happens.
    await allowLocalAddress(page, () => dialog.getByRole('button', { name: 'Run with AI' }).click());
    const completed = { status: 'COMPLETED', verdict: 'PASSED', cleanupConfirmed: true };
    // There may be no run in the records at first. Polling covers that as well as the time until
    // the verdict and the clean-up are in.
    await expect.poll(() => service.control.records.webRuns.where({}).first()).toMatchObject(completed);

    const told = (await desktop.openMessageBoxes()).map(({ detail }) => detail).join('\n');
    // Carrying on is not enough: the user must also be told about the logins for web tests.
    expect(told).toContain('QA logins for web tests');
    await (await openAccount(page)).getByRole('button', { name: 'Sign out' }).click();
    await page.getByRole('button', { name: 'Sign in' }).waitFor();
  },
);

test.each(damages)('with every stored file %s, an update installs itself', async (_how, damage) => {
  const { desktop } = await startApplication({
    profile: damagedProfile(damage),
    packaged: true,
    environment,
  });
  // The updater's reports are played in by hand, so the test first waits until the application has
  // asked for an update.
  await vi.waitFor(async () => expect(await desktop.updaterCalls()).toContain('check'));
  await desktop.updaterReports('update-available', { version: '9.0.0' });
  await desktop.updaterReports('update-downloaded');
  // Nobody presses anything in this test, so the installation has to follow from the reports
  // alone.
  await vi.waitFor(async () =>
    expect(await desktop.updaterCalls()).toContain('install silently and start again'),
  );
});
