import { spawnSync } from 'node:child_process';
import { globSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { configurations } from './configurations.ts';

const root = resolve(import.meta.dirname, '../..');
const stamp = join(root, 'dist/.built');
const sources = [
  'main',
  'bridge',
  'renderer',
  'shared',
  'dev/build',
  'package-lock.json',
  ...Object.values(configurations),
];

/** Builds the application, unless that is as new as everything it is made of. */
export async function buildIfChanged(): Promise<void> {
  const start = new Date();
  if (modifiedAt(stamp) >= Math.max(...sources.flatMap(withContent).map(modifiedAt))) return;
  // A process of its own keeps the builder, which is slow to load, out of every start that needs none.
  const { status } = spawnSync(process.execPath, [join(import.meta.dirname, 'build.ts')], {
    stdio: 'inherit',
  });
  if (status !== 0) throw new Error('The application could not be built');
  writeFileSync(stamp, '');
  // What changes during the build counts as newer than the build.
  utimesSync(stamp, start, start);
}

/** Folders count too, as a file that was deleted or renamed leaves its trace only there. */
function withContent(path: string): string[] {
  return globSync([path, `${path}/**`], { cwd: root }).map((file) => join(root, file));
}

function modifiedAt(file: string): number {
  return statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
