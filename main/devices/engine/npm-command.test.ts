import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { npmCommand } from './npm-command.ts';

test.each([
  ['beside Node.js in the search path', 'nodejs', 'nodejs'],
  ['behind the go-between of a version manager', 'Volta', 'Volta/tools/image/node/24.4.1'],
])('npm is found on Windows %s', async (_where, searched, real) => {
  using temporary = openTemporaryFolder();
  const root = temporary.folder.path;
  const npm = join(root, real, 'node_modules/npm/bin');
  mkdirSync(npm, { recursive: true });
  writeFileSync(join(npm, 'npm-cli.js'), '');
  const host = { platform: 'win32', environment: { Path: join(root, searched) }, homeFolder: root } as const;
  const findNode = async () => `${join(root, real, 'node.exe')}\n`;
  expect(await npmCommand(['--version'], host, findNode)).toEqual({
    program: 'node',
    args: [join(npm, 'npm-cli.js'), '--version'],
  });
});
