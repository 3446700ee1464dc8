import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { writePackage } from '../automation-server/install.ts';

/* Runs as npm. `NPM_VERSION`, `NPM_FAULT` (what it writes when it fails) and `NPM_HANGS` tell how it does. */

const { NPM_FAULT, NPM_HANGS, NPM_VERSION = '11.0.0' } = process.env;
const [command, , prefix = '', ...rest] = process.argv.slice(2);
const name = rest.map((arg) => /^(appium[a-z0-9-]*)@/.exec(arg)?.[1]).find(Boolean) ?? '';
const packages = join(prefix, 'node_modules');

if (command === '--version') console.log(NPM_VERSION);
else if (command === 'config') console.log('https://registry.npmjs.org/');
// Like the real one, it repairs nothing that is there.
else if (!existsSync(join(packages, name))) {
  const engine = pathToFileURL(join(import.meta.dirname, 'engine.ts')).href;
  const isWhole = !NPM_FAULT && !NPM_HANGS;
  const program = isWhole ? `import(${JSON.stringify(engine)})` : 'throw new Error("Half-installed")';
  writePackage(packages, name, '3.9.0', name === 'appium' ? program : '');
  if (NPM_HANGS) spawnSync('sleep', ['1000']);
  if (NPM_FAULT) console.error(NPM_FAULT);
  process.exitCode = NPM_FAULT ? 1 : 0;
}
