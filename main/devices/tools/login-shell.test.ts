/*
 * Writes a small script that stands in for the user's shell, runs the given profile line first and
 * then evaluates the command it was asked to run.
 */
import { chmodSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { adoptLoginShell } from './login-shell.ts';

/**
 * Has no `TERM`, with which `adoptLoginShell` would return before asking any shell.
 */
const launched = { PATH: '/usr/bin:/bin', ANDROID_HOME: '/old/sdk' };
const told = { ...launched, PATH: '/opt/homebrew/bin:/usr/bin:/bin', JAVA_HOME: '/opt/java' };

test.skipIf(process.platform === 'win32').each([
  ['tells its folders among other texts', 'echo Welcome back', told],
  ['leaves something running', 'sleep 30 &', told],
  ['never answers', 'exec sleep 30', launched],
  ['fails', 'exit 1', launched],
])('a login shell that %s', async (_name, profile, expected) => {
  using temporary = openTemporaryFolder();
  const shell = join(temporary.folder.path, 'shell');
  // `DEBUG` is exported too, and the exact comparison at the end fails if it is ever adopted.
  // `exec sleep 30` replaces the script, so no mark is printed before the time limit.
  const lines = [
    '#!/bin/sh',
    profile,
    'export PATH=/opt/homebrew/bin:$PATH JAVA_HOME=/opt/java DEBUG=1',
    '[ "$1" = -ilc ] && eval "$2"',
  ];
  writeFileSync(shell, lines.join('\n'));
  chmodSync(shell, 0o755);
  const environment = { ...launched, SHELL: shell };
  await adoptLoginShell({ environment, platform: 'darwin', timeoutMs: 1000 });
  expect(environment).toEqual({ ...expected, SHELL: shell });
});
