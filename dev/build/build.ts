import { globSync, rmSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { type BuildEnvironmentOptions, build } from 'vite';
import { configurations } from './configurations.ts';

const root = resolve(import.meta.dirname, '../..');

/** Builds main process, bridge script and pages side by side into a folder. */
export async function buildInto(folder: string, options?: BuildEnvironmentOptions): Promise<void> {
  const start = Date.now();
  // Also when a test runner asks for it: React is several times slower otherwise.
  process.env.NODE_ENV = 'production';
  await Promise.all(
    Object.entries(configurations).map(([room, file]) =>
      build({
        configFile: join(root, file),
        logLevel: 'warn',
        build: { outDir: join(folder, room), ...options },
      }),
    ),
  );
  console.log(`Built in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}

if (import.meta.main) {
  const folder = join(root, 'dist');
  const anHourAgo = Date.now() - 3_600_000;
  await buildInto(folder);
  // Windows that are open go on loading the files they began with.
  for (const file of globSync('{main,renderer/assets}/*-*.*', { cwd: folder }))
    if (statSync(join(folder, file)).mtimeMs < anHourAgo) rmSync(join(folder, file));
}
