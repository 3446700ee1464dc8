/*
 * Kills a process that has called `leaveNothing` and started a detached child, then checks that
 * the child and the temporary folder are gone.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';

/**
 * The `sleep` inherits standard output, so the pipe closes only when it has ended too. The
 * interval keeps the process alive until it is killed.
 */
const tests = `
  import { spawn } from 'node:child_process';
  import leaveNothing from ${JSON.stringify(join(import.meta.dirname, 'leave-nothing.ts'))};
  leaveNothing();
  spawn('sleep', ['1000'], { detached: true, stdio: 'inherit' });
  console.log(process.env.TMPDIR);
  setInterval(() => {}, 1000);`;

test.skipIf(process.platform === 'win32')(
  'tests that are killed leave neither programs nor files',
  async () => {
    const running = spawn(process.execPath, ['--input-type=module', '--eval', tests]);
    const [folder] = await once(running.stdout.setEncoding('utf8'), 'data');
    expect(existsSync(folder.trim())).toBe(true);
    running.kill('SIGKILL');
    // Whatever still ran would hold it open.
    await once(running.stdout, 'close');
    // The programs are ended before the folder is removed, so the pipe can close while the folder
    // still exists.
    await vi.waitFor(() => expect(existsSync(folder.trim())).toBe(false));
  },
);
