import { ANDROID_HELPER_PACKAGES } from '../../../shared/contracts/devices/android-helpers.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { type Adb, readingBytes } from './adb.ts';
import { requireExecutionDevice } from './require-execution-device.ts';

const [, server, testServer] = ANDROID_HELPER_PACKAGES;

/** Ends the automation server on a device and proves that none of its processes is left. */
export async function stopUiAutomator(adb: Adb, deviceId: string, signal: AbortSignal): Promise<void> {
  const shell = ['-s', deviceId, 'shell'];
  await requireExecutionDevice(adb, deviceId, signal);
  // The test server is stopped first, as it keeps the other one alive.
  for (const packageName of [testServer, server]) {
    signal.throwIfAborted();
    const limits = { signal, timeoutMs: 10_000, maxBytes: readingBytes };
    await adb([...shell, 'am', 'force-stop', packageName], limits);
  }
  const output = await adb([...shell, 'ps', '-A', '-o', 'NAME'], { signal });
  const [heading, ...processes] = output.split('\n').map((line) => line.trim());
  const isRunning = processes.some((name) =>
    [testServer, server].some((packageName) => name === packageName || name.startsWith(`${packageName}:`)),
  );
  if (heading !== 'NAME' || isRunning) throw new DeviceCommandError('FAILED');
  await requireExecutionDevice(adb, deviceId, signal);
}
