import { globSync, rmSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { configurations } from './configurations.ts';

/** Builds main process, bridge script and pages side by side into `dist/`. */
const root = resolve(import.meta.dirname, '../..');
const start = Date.now();
// Also when a test runner asks for it: React is several times slower otherwise.
process.env.NODE_ENV = 'production';
await Promise.all(configurations.map((file) => build({ configFile: join(root, file), logLevel: 'warn' })));

// Windows that are open go on loading the files they began with.
const anHourAgo = start - 3_600_000;
for (const file of globSync('dist/{main,renderer/assets}/*-*.*', { cwd: root }))
  if (statSync(join(root, file)).mtimeMs < anHourAgo) rmSync(join(root, file));
console.log(`Built in ${((Date.now() - start) / 1000).toFixed(1)} s`);
