import { join } from 'node:path';
import { z } from 'zod';
import { IosBundleId } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { xcodeTools } from './xcode-tools.ts';

const Info = z.looseObject({
  CFBundleIdentifier: IosBundleId,
  CFBundleShortVersionString: z.string().optional(),
  CFBundleVersion: z.string().optional(),
});

/** An app's folder on this computer, and its property list. */
export type SimulatorApp = { folder: string; info: z.infer<typeof Info> };

/** Finds an app installed on a simulator. */
export async function readSimulatorApp(
  udid: string,
  bundleId: string,
  signal: AbortSignal,
  { run } = xcodeTools,
): Promise<SimulatorApp> {
  const limits = { signal, maxBytes: 16 * 1024 };
  const output = await run('xcrun', ['simctl', 'get_app_container', udid, bundleId, 'app'], limits);
  const folder = output.trim();
  if (!/^\/[^\r\n\0]*\.app$/.test(folder)) throw new DeviceCommandError('INVALID_OUTPUT');

  const list = ['-convert', 'json', '-o', '-', join(folder, 'Info.plist')];
  const info = Info.parse(JSON.parse(await run('/usr/bin/plutil', list, { signal })));
  if (info.CFBundleIdentifier !== bundleId) throw new DeviceCommandError('INVALID_OUTPUT');
  return { folder, info };
}
