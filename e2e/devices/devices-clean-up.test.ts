/*
 * Checks that a tester can remove a helper app which automation left on a phone, using a baseline
 * saved beforehand. The setup writes that baseline into the running application's own profile,
 * then opens the test tools dialog. The test goes through a refused confirmation, a phone
 * unplugged while the confirmation is open, and a clean-up that works. Each attempt has to ask
 * again, because every message box is answered once.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { DevelopmentKeychain } from '../../dev/shell/safe-storage.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { osCipher } from '../../main/core/storage/os-cipher.ts';
import { openSecureStore } from '../../main/core/storage/secure-json-store.ts';
import { AdbManager } from '../../main/devices/android/adb-manager.ts';
import { AndroidHelperBaselines } from '../../main/devices/helper-baselines/android-helper-baselines.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

const helper = { packageName: 'io.appium.uiautomator2.server', versionName: '10.7.6', versionCode: 71 };

/** A phone that an earlier session of this tester has left with a helper app on it. */
async function openDeviceTools() {
  // Made here and not by startApplication, since the store and the keychain below need the same
  // folder. Its removal is registered first, so it also happens when the start fails.
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-journey-'));
  onTestFinished(() => removeFolder(profile));
  const { page, desktop, devices, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
    profile,
  });
  // Folder and cipher both come from the application's profile, which lets the application decrypt
  // what this test stores.
  const secureFolder = {
    path: profileLayout(profile).userData,
    cipher: osCipher(new DevelopmentKeychain(profile)),
  };
  const adb = new AdbManager(join(devices.environment.ANDROID_SDK_ROOT, 'platform-tools/adb'));
  const notes = new AndroidHelperBaselines({
    store: openSecureStore(secureFolder, 'android-helper-baselines.enc', { durable: true }),
    // Authorisation, audit, idleness and confirmation are all answered with yes, so the baseline
    // is written without any window. The adb calls do go to the simulated phone.
    authorize: async () => ({ assertCurrent() {}, dispose() {} }),
    device: (deviceId) => adb.getHelperMaintenance(deviceId),
    auditedDriver: async () => true,
    assertIdle: async () => {},
    confirm: async () => true,
  });
  const { signal } = new AbortController();
  const scope = { serverUrl: service.origin, userId: 'usr_seoyeon' };
  // The order makes the helper a leftover: prepare sees the phone without the package, the install
  // adds it, and finishing the session sees version 10.7.6. Installed before prepare, it would
  // belong to the baseline.
  const finishSession = await notes.prepare(scope, pixel.serial, signal);
  devices.phones.install(pixel.serial, helper);
  await finishSession(signal);

  const { tab } = shellOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await page.getByRole('button', { name: 'View test tools' }).click();
  const tools = page.getByRole('dialog', { name: 'Android test tools' });
  const cleanUp = 'Clean up using saved baseline';
  return {
    tools,
    phones: devices.phones,
    async askForCleanUp() {
      const ask = tools.getByRole('button', { name: cleanUp });
      // Refused, with the advice to try again, until the service has heard of a phone that was plugged in.
      await vi.waitFor(async () => {
        // A disabled button is skipped and a click without effect is repeated. The loop ends as
        // soon as one message box is open, so no second request is made on top of it.
        if (await ask.isEnabled()) await ask.click();
        expect(await desktop.openMessageBoxes()).toHaveLength(1);
      });
    },
    refuse: () => desktop.answerMessageBox('Cancel'),
    accept: () => desktop.answerMessageBox(cleanUp),
  };
}

test('a tester takes back what automation left on a phone, though it is pulled out at first', async () => {
  const { tools, phones, askForCleanUp, refuse, accept } = await openDeviceTools();
  await tools.getByText('10.7.6').waitFor();
  await askForCleanUp();
  await refuse();
  await tools.getByText('Cleanup cancelled').waitFor();

  // The phone is pulled out while the confirmation is open, so the accepted clean-up finds it
  // gone.
  await askForCleanUp();
  phones.unplug(pixel.serial);
  await accept();
  // What came of the clean-up stays to be read when the list has noticed that the phone is gone.
  await tools.page().getByText('No devices are connected').waitFor();
  // Which of the two depends on whether the phones were being listed while it was pulled out.
  await tools.getByText(/release could not be confirmed|Cleanup could not finish/).waitFor();

  phones.plugIn(pixel);
  // Set up before the clean-up starts, because the last step expects an announcement that the
  // clean-up makes.
  const user = await keyboardUser(tools.page());
  await askForCleanUp();
  await accept();
  await tools.getByText('Removed').waitFor();
  expect(await tools.getByText('10.7.6').count()).toBe(0);
  await user.hears(/Test engine: Removed/);
});
