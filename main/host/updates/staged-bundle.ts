import { access, constants, mkdir, readdir, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { product } from '../../../shared/product.ts';
import { type MacTools, runTool } from './mac-tools.ts';
import { UpdateError } from './update-error.ts';

export const bundleName = `${product.name}.app`;

/** Unpacks an archive that holds the application and nothing else; answers the path of the bundle. */
export async function unpackBundle(tools: MacTools, archive: string, folder: string): Promise<string> {
  const entries = (await runTool(tools.unzip, '-Z1', archive)).split('\n').filter((line) => line !== '');
  if (entries.length === 0 || !entries.every(isOfBundle)) throw new UpdateError('UPDATE_ARCHIVE_INVALID');
  await mkdir(folder);
  await runTool(tools.ditto, '-x', '-k', archive, folder);
  return join(folder, bundleName);
}

function isOfBundle(entry: string): boolean {
  const isBelow = entry.startsWith(`${bundleName}/`) || entry.startsWith('__MACOSX/');
  return isBelow && !entry.includes('\\') && !entry.split('/').includes('..');
}

/** Refuses whatever is not our application in this version, complete and with an intact code signature. */
export async function verifyBundle(tools: MacTools, bundle: string, version: string): Promise<void> {
  await assertLinksStayInside(bundle);
  const list = join(bundle, 'Contents/Info.plist');
  const info = JSON.parse(await runTool(tools.plutil, '-convert', 'json', '-o', '-', list));
  const isOurs =
    info.CFBundleIdentifier === product.bundleId &&
    info.CFBundleExecutable === product.name &&
    info.CFBundleShortVersionString === version;
  if (!isOurs) throw new UpdateError('UPDATE_BUNDLE_INVALID');
  await runTool(tools.codesign, '--verify', '--deep', '--strict', bundle);
  await access(join(bundle, 'Contents/MacOS', product.name), constants.X_OK);
}

async function assertLinksStayInside(bundle: string): Promise<void> {
  for (const entry of await readdir(bundle, { recursive: true, withFileTypes: true })) {
    if (!entry.isSymbolicLink()) continue;
    const target = await realpath(join(entry.parentPath, entry.name)).catch(() => '');
    if (!target.startsWith(`${bundle}/`)) throw new UpdateError('UPDATE_LINK_INVALID');
  }
}
