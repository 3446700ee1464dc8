import { DeviceCommandError } from '../tools/device-command-error.ts';
import { isAppId } from '../tools/is-app-id.ts';
import { type Adb, readingBytes } from './adb.ts';

/** Whether an app is installed on a device. */
export async function hasPackage(
  adb: Adb,
  deviceId: string,
  packageName: string,
  signal: AbortSignal,
): Promise<boolean> {
  signal.throwIfAborted();
  if (!isAppId(packageName)) return false;
  // Without a user it asks for all, which phones with a work profile or a locked folder refuse.
  const command = ['-s', deviceId, 'shell', 'pm', 'list', 'packages', '--user', '0', packageName];
  const text = await adb(command, { signal, maxBytes: readingBytes });
  const lines = text.split('\n').flatMap((line) => line.trim() || []);
  if (!lines.every((line) => /^package:[A-Za-z][A-Za-z0-9_.]*$/.test(line)))
    throw new DeviceCommandError('INVALID_OUTPUT');
  // `pm` lists every package whose name contains this one.
  return lines.includes(`package:${packageName}`);
}
