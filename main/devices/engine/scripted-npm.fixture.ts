import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';

/* Runs as npm. `NPM_VERSION`, `NPM_FAULT` (what it writes when it fails) and `NPM_HANGS` tell how it does. */

const { NPM_FAULT, NPM_HANGS, NPM_VERSION = '11.0.0' } = process.env;
const args = process.argv.slice(2);
const name = args.map((arg) => /^(appium[a-z0-9-]*)@/.exec(arg)?.[1]).find(Boolean) ?? '';
const folder = join(args[args.indexOf('--prefix') + 1] ?? '', 'node_modules', name);

if (args[0] === '--version') console.log(NPM_VERSION);
// Like the real one, it repairs nothing that is there.
else if (!existsSync(folder)) {
  mkdirSync(folder, { recursive: true });
  // A half-installed engine fails at once.
  const program = join(import.meta.dirname, 'scripted-appium.fixture.ts');
  const text =
    NPM_FAULT || NPM_HANGS ? 'throw new Error("incomplete")' : `import(${JSON.stringify(program)})`;
  writeFileSync(join(folder, 'index.js'), basename(folder) === 'appium' ? text : '');
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ name, main: 'index.js', version: '3.9.0' }));
  if (NPM_HANGS) spawnSync('sleep', ['1000']);
  if (NPM_FAULT) console.error(NPM_FAULT);
  process.exitCode = NPM_FAULT ? 1 : 0;
}
