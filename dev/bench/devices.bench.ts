import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { openApplication } from '../../e2e/harness/application.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { galaxy, pixel } from '../devices/sample-phones.ts';
import { compare, type Figure, timed } from './figure.ts';

declare const desktopBridge: DesktopBridge;

const run = promisify(execFile);

/** A page's list of the devices against adb run by itself. */
export async function measure(): Promise<Figure[]> {
  const { page, devices, stop } = await openApplication({ signedIn: 'emma', devices: [pixel, galaxy] });
  await page.waitForSelector('button');
  const adb = join(devices.environment.ANDROID_SDK_ROOT, 'platform-tools/adb');
  const [listed, alone] = await compare(
    60,
    () =>
      page.evaluate(async () => {
        const start = performance.now();
        await desktopBridge.listDevices();
        return performance.now() - start;
      }),
    () => timed(() => run(adb, ['devices', '-l'])),
  );
  await stop();
  return [{ name: 'List of devices, more than adb takes', value: listed - alone, limit: 20, unit: 'ms' }];
}
