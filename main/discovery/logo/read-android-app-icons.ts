import { mkdtempDisposable, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parse } from 'node:path/posix';
import { HelperDeviceId } from '../../../shared/contracts/devices/android-helpers.ts';
import { AndroidPackage } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { apkNameOf, parsePmPathOutput, pmPathBytes } from '../../devices/android/parse-apk-output.ts';
import { readZip, type ZipEntry } from '../../devices/tools/read-zip.ts';
import { findBuildTool, resolveAdbPath } from '../../devices/tools/resolve-sdk-tool.ts';
import { runToolText } from '../../devices/tools/run-device-command.ts';
import { saveToolOutput } from '../../devices/tools/save-tool-output.ts';
import { largestIconFile } from './normalize-app-icon.ts';

const mostCandidates = 5;
const largestApp = 128 * 1024 * 1024;

/** The pictures that may be an app's icon, the sharpest first, from the file that it was installed from. */
export async function* readAndroidAppIcons(
  deviceKey: string,
  packageId: string,
  signal: AbortSignal,
): AsyncGenerator<Buffer> {
  const serial = HelperDeviceId.parse(deviceKey);
  const packageName = AndroidPackage.parse(packageId);
  const aapt = await findBuildTool('aapt');
  if (!aapt) return;
  const adb = resolveAdbPath();
  const limits = { timeoutMs: 4000, maxBytes: pmPathBytes, signal };
  const paths = await runToolText(adb, ['-s', serial, 'shell', 'pm', 'path', packageName], limits);
  const installed = parsePmPathOutput(paths).find((path) => apkNameOf(path) === 'base.apk');
  if (!installed) return;

  await using folder = await mkdtempDisposable(join(tmpdir(), 'vostrel-app-icon-'));
  const apk = join(folder.path, 'base.apk');
  await saveToolOutput(apk, adb, ['-s', serial, 'exec-out', 'cat', installed], {
    timeoutMs: 6000,
    maxBytes: largestApp,
    signal,
  });
  const badging = await runToolText(aapt, ['dump', 'badging', apk], { timeoutMs: 4000, signal });
  if (!badging.includes(`package: name='${packageName}'`)) return;
  const entries = readZip(await readFile(apk, { signal }));
  const named = listIcons(badging);
  const pictures = named.filter((path) => /\.(?:png|webp|jpe?g)$/i.test(path));
  const found = pictures.slice(0, mostCandidates).map((path) => entries.find(({ name }) => name === path));
  for (const entry of [...found, ...findPictures(named, entries)]) {
    if (entry && entry.size <= largestIconFile) yield await entry.read();
  }
}

function listIcons(badging: string): string[] {
  const byDensity = [...badging.matchAll(/^application-icon-(\d+):'([^']*)'/gm)]
    .sort(([, one], [, other]) => Number(other) - Number(one))
    .map(([, , path = '']) => path);
  const [, main = ''] = /^application:.* icon='([^']*)'/m.exec(badging) ?? [];
  return [...new Set([...byDensity, main])];
}

/**
 * Newer apps name an icon that is drawn from layers, and bring pictures of the same name for older phones. The largest
 * comes first; no other kind than PNG can be decoded here.
 */
function findPictures(icons: readonly string[], entries: readonly ZipEntry[]): ZipEntry[] {
  const drawn = icons.filter((path) => path.endsWith('.xml')).map((path) => parse(path).name);
  const isPicture = ({ name }: ZipEntry) =>
    /^res\/(?:mipmap|drawable)[^/]*\/[^/]+\.png$/.test(name) && drawn.includes(parse(name).name);
  return entries
    .filter(isPicture)
    .sort((one, other) => other.size - one.size)
    .slice(0, mostCandidates);
}
