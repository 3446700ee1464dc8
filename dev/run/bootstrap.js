import { spawn, spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/*
 * The first step of every command, for whatever Node.js a machine has: installs the packages that are missing
 * or outdated, among them the project's own Node.js, and goes on with that.
 */
const root = fileURLToPath(new URL('../..', import.meta.url));
const [command, ...rest] = process.argv.slice(2);
const isWindows = process.platform === 'win32';

if (!isInstalled()) {
  console.log('Installing packages');
  const { status } = spawnSync('npm', ['ci', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: isWindows,
  });
  if (status !== 0) process.exit(status ?? 1);
}

const tools = join(root, 'node_modules/.bin');
const node = join(root, 'node_modules/node/bin', isWindows ? 'node.exe' : 'node');
const child = spawn(node, [join(root, 'dev/run', `${command}.ts`), ...rest], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, PATH: tools + delimiter + process.env.PATH },
});
// A terminal tells both processes; this one waits for what the other makes of it.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => child.kill('SIGTERM'));
child.on('exit', (code) => process.exit(code ?? 1));

/** npm notes what it installed; packages for other systems are optional and may be absent. */
function isInstalled() {
  try {
    const read = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
    const installed = read('node_modules/.package-lock.json');
    return Object.entries(read('package-lock.json')).every(
      ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
    );
  } catch {
    return false;
  }
}
