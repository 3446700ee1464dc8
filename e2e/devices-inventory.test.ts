/*
 * Changes which phones are attached while the application runs, and compares the list from the
 * desktop bridge before and after.
 */
import { expect, test } from 'vitest';
import { galaxy, pixel } from '../dev/devices/sample-phones.ts';
import type { DesktopBridge } from '../shared/contracts/channels/desktop-bridge.ts';
import { startApplication } from './harness/start-application.ts';

declare const desktopBridge: DesktopBridge;

test('phones are seen as they are plugged in and pulled out', async () => {
  const { page, devices } = await startApplication({ signedIn: 'seoyeon', devices: [pixel] });
  const list = () => page.evaluate(() => desktopBridge.listDevices());
  expect(await list()).toMatchObject([{ model: pixel.model, status: 'READY' }]);

  devices.phones.plugIn(galaxy, 'unauthorized');
  devices.phones.unplug(pixel.serial);
  // One entry is expected, so the unplugged phone must be gone, while one that has not given its
  // permission is still listed.
  expect(await list()).toMatchObject([{ model: galaxy.model, status: 'UNAUTHORIZED' }]);
});
