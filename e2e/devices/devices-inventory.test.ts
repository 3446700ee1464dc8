/*
 * Checks the device list against phones that come and go, then against an adb that fails and one
 * that is absent. The last two steps damage the SDK folder of this application for good, so they
 * come at the end.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { galaxy, pixel } from '../../dev/devices/sample-phones.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from '../harness/start-application.ts';

declare const desktopBridge: DesktopBridge;

test('phones are seen as they are plugged in and pulled out, and a broken adb is told of', async () => {
  const { page, devices } = await startApplication({ signedIn: 'seoyeon', devices: [pixel] });
  const list = () => page.evaluate(() => desktopBridge.listDevices());
  expect(await list()).toMatchObject([{ model: pixel.model, status: 'READY' }]);

  // Both changes happen before the next listing, which must show neither the old phone nor a
  // mixture.
  devices.phones.plugIn(galaxy, 'unauthorized');
  devices.phones.unplug(pixel.serial);
  expect(await list()).toMatchObject([{ model: galaxy.model, status: 'UNAUTHORIZED' }]);

  const adb = join(devices.environment.ANDROID_SDK_ROOT, 'platform-tools/adb');
  // Overwriting keeps the file's permissions, so adb can still be run but exits with 1 each time.
  writeFileSync(adb, '#!/bin/sh\nexit 1\n');
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Devices' }).click();
  await page.getByText('The Android device query failed').waitFor();
  // A failed query must not look like an empty list.
  expect(await page.getByText('No devices are connected').count()).toBe(0);

  // An absent adb is a different case from a failing one, and gets advice on where to put it.
  rmSync(adb);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByText('move the folder “platform-tools” into ~/Android/Sdk').waitFor();
});
