import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { simulatorKey } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import { IosBundleId } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { readSimulatorApp } from '../../devices/ios/read-simulator-app.ts';
import { xcodeTools } from '../../devices/ios/xcode-tools.ts';
import { largestIconFile } from './normalize-app-icon.ts';

const Names = z.array(z.unknown()).catch([]);
const PrimaryIcon = z.object({ CFBundlePrimaryIcon: z.object({ CFBundleIconFiles: Names }) });
const Icons = z.object({
  CFBundleIcons: PrimaryIcon.optional().catch(undefined),
  CFBundleIconFiles: Names,
  CFBundleIconFile: z.unknown().optional(),
});

/** The pictures that may be an app's icon, the largest first. A real device shows nobody the files of its apps. */
export async function* readSimulatorAppIcons(
  udid: string,
  bundleId: string,
  signal: AbortSignal,
  tools = xcodeTools,
): AsyncGenerator<Buffer> {
  if (tools.platform !== 'darwin' || !simulatorKey.test(udid)) return;
  const { folder, info } = await readSimulatorApp(udid, IosBundleId.parse(bundleId), signal, tools);
  const { CFBundleIcons, CFBundleIconFiles, CFBundleIconFile } = Icons.parse(info);
  const primary = CFBundleIcons?.CFBundlePrimaryIcon.CFBundleIconFiles ?? [];
  const names = [...primary, ...CFBundleIconFiles, CFBundleIconFile];
  const present = await readdir(folder);
  // An app names its icons from the smallest to the largest.
  for (const name of names.reverse()) {
    if (typeof name !== 'string' || !/^[\w@. -]+$/.test(name)) continue;
    const base = name.replace(/\.png$/i, '');
    for (const file of [`${base}@3x.png`, `${base}@2x.png`, `${base}.png`]) {
      const path = join(folder, file);
      if (present.includes(file) && (await stat(path)).size <= largestIconFile) {
        yield await readFile(path, { signal });
      }
    }
  }
}
