import { join } from 'node:path';
import { z } from 'zod';
import { IosBundleId } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { xcodeTools } from './xcode-tools.ts';

const Info = z.object({
  CFBundleIdentifier: IosBundleId,
  CFBundleShortVersionString: z.string().optional(),
  CFBundleVersion: z.string().optional(),
});

/** Reads the property list of an app installed on a simulator. */
export async function readSimulatorApp(
  udid: string,
  bundleId: string,
  signal: AbortSignal,
  { run } = xcodeTools,
): Promise<z.infer<typeof Info>> {
  const limits = { signal, maxBytes: 16 * 1024 };
  const output = await run('xcrun', ['simctl', 'get_app_container', udid, bundleId, 'app'], limits);
  const folder = output.trim();
  if (!/^\/[^\r\n\0]*\.app$/.test(folder)) throw new DeviceCommandError('INVALID_OUTPUT');

  const list = ['-convert', 'json', '-o', '-', join(folder, 'Info.plist')];
  const info = Info.parse(JSON.parse(await run('/usr/bin/plutil', list, { signal })));
  if (info.CFBundleIdentifier !== bundleId) throw new DeviceCommandError('INVALID_OUTPUT');
  return info;
}
