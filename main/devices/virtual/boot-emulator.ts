import { setTimeout as wait } from 'node:timers/promises';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { Adb } from '../android/adb.ts';
import { resolveSdkTool } from '../tools/resolve-sdk-tool.ts';
import type { Boot } from './boot.ts';
import { runningEmulators } from './running-emulators.ts';
import { spawnDetached } from './spawn-detached.ts';

const roundMs = 1000;

/** Starts the emulator unless it runs, and completes when Android has booted in it. */
export async function bootEmulator(
  adb: Adb,
  avdName: string,
  isRunning: boolean,
  { assertWanted, signal }: Boot,
): Promise<DeviceInfo> {
  let hasFailed = () => false;
  if (!isRunning) {
    const options = ['-no-snapshot-load', '-no-snapshot-save'];
    hasFailed = await spawnDetached(resolveSdkTool('emulator', 'emulator'), ['-avd', avdName, ...options]);
  }
  for (;;) {
    await assertWanted();
    // The emulator boots on while adb fails, as when another program restarts it.
    const running = await runningEmulators(adb, signal).catch(() => []);
    const found = running.filter((emulator) => emulator.avdName === avdName);
    if (found.length > 1) throw new Error('BOOT_FAILED');
    const device = found[0]?.device;
    if (device?.status === 'READY' && (await hasBooted(adb, device.deviceId, signal))) {
      await assertWanted();
      return device;
    }
    if (hasFailed()) throw new Error('BOOT_FAILED');
    await wait(roundMs, undefined, { signal });
  }
}

/** An Android that is still booting may drop the connection; that is no answer yet, and no failure. */
async function hasBooted(adb: Adb, serial: string, signal: AbortSignal): Promise<boolean> {
  const query = ['-s', serial, 'shell', 'getprop', 'sys.boot_completed'];
  const answer = await adb(query, { signal }).catch(() => '');
  return answer.trim() === '1';
}
