import { createHash, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { readZip } from '../tools/read-zip.ts';
import { downloadFailed } from './download.ts';
import { pickCmdlineToolsArchive } from './repository-index.ts';
import type { SetupSteps } from './setup-steps.ts';

type ToolsOptions = {
  sdk: string;
  /** The address that the repository's files are relative to. */
  repository: string;
  platform: NodeJS.Platform;
  architecture: string;
};

const archiveRoot = 'cmdline-tools/';
const ownName = 'vostrel';
const hashedAtOnce = 4 * 1024 * 1024;

/** The folder of the Android SDK's command-line tools, which are fetched when there are none. */
export async function provideCommandLineTools(steps: SetupSteps, options: ToolsOptions): Promise<string> {
  const parent = join(options.sdk, 'cmdline-tools');
  const present = ['latest', ownName]
    .map((name) => join(parent, name))
    .find((folder) => existsSync(join(folder, 'bin/sdkmanager')));
  if (present) return present;

  const index = await steps.download(new URL('repository2-3.xml', options.repository).href);
  const archive = pickCmdlineToolsArchive(index.toString(), options);
  await steps.consent(archive.license);
  steps.enter('DOWNLOADING');
  const file = await steps.download(new URL(archive.url, options.repository).href, archive.size);
  if ((await sha1Of(file)) !== archive.hash) throw downloadFailed();
  return install(steps, parent, file);
}

/** Hashes the file in pieces and serves the pages in between: a large file takes longer than they may wait. */
async function sha1Of(file: Buffer): Promise<string> {
  const hash = createHash('sha1');
  for (let start = 0; start < file.length; start += hashedAtOnce) {
    hash.update(file.subarray(start, start + hashedAtOnce));
    await nextTurn();
  }
  return hash.digest('hex');
}

/** Gives the tools their final name only when all of them are unpacked, so that they are never half there. */
async function install(steps: SetupSteps, parent: string, archive: Buffer): Promise<string> {
  const fresh = join(parent, `${ownName}-${randomUUID()}`);
  const folder = join(parent, ownName);
  await removeLeftovers(parent);
  try {
    await unpack(archive, fresh, steps.signal);
    steps.signal.throwIfAborted();
    await rm(folder, { recursive: true, force: true });
    await rename(fresh, folder);
    return folder;
  } finally {
    await rm(fresh, { recursive: true, force: true });
  }
}

/** Removes what an application that was killed had unpacked. */
async function removeLeftovers(parent: string): Promise<void> {
  const names = await readdir(parent).catch(() => []);
  const leftovers = names.filter((name) => name.startsWith(`${ownName}-`));
  await Promise.all(leftovers.map((name) => rm(join(parent, name), { recursive: true, force: true })));
}

async function unpack(archive: Buffer, folder: string, signal: AbortSignal): Promise<void> {
  await mkdir(folder, { recursive: true });
  for (const { name, read } of readZip(archive)) {
    signal.throwIfAborted();
    const isFile = name.startsWith(archiveRoot) && !name.endsWith('/');
    // An entry must not lead out of the folder.
    if (!isFile || name.includes('..') || name.includes('\\')) continue;
    const path = join(folder, name.slice(archiveRoot.length));
    await mkdir(dirname(path), { recursive: true });
    const mode = name.startsWith(`${archiveRoot}bin/`) ? 0o755 : 0o644;
    await writeFile(path, await read(), { mode });
  }
}
