/*
 * Opens devices in a temporary folder and answers with the phones and the path of their adb. Call
 * it while a test runs.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { Phone } from '../devices/adb/phones.ts';
import { openDevices } from '../devices/devices.ts';
import { removeFolder } from './remove-folder.ts';

/** Phones behind an adb of their own, for the test that runs. */
export function connectPhones(...connected: Phone[]) {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-'));
  // Registered before the devices open, so the folder goes even if that fails.
  onTestFinished(() => removeFolder(folder));
  const { phones, environment } = openDevices(folder, connected);
  return { phones, adbPath: join(environment.ANDROID_SDK_ROOT, 'platform-tools/adb') };
}
