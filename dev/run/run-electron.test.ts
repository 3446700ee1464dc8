/*
 * Checks how runElectron tells a failed start from a real run, using small shell scripts in place
 * of Electron. Each script first writes its arguments and environment to a file, then ends as the
 * test wants. Time is measured with a faked clock that moves only when a test advances it, so no
 * test waits for the real limits of one and ten seconds.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { removeFolder } from '../test/remove-folder.ts';
import { runElectron } from './run-electron.ts';

// Only performance is faked. The scripts and their exit events run in real time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

/** Runs a program in place of Electron, which notes what it was given. */
function run(script: string, folder = mkdtempSync(join(tmpdir(), 'vostrel-electron-')), mode = 0o755) {
  onTestFinished(() => removeFolder(folder));
  const program = join(mkdtempSync(join(folder, 'electron-')), 'electron');
  const note = `echo "$@" >${folder}/given; env >>${folder}/given`;
  writeFileSync(program, `#!/bin/sh\n${note}\n${script}\n`, { mode });
  const reach = { environment: {}, modules: [], chromiumSwitches: ['--a-switch'] };
  const code = runElectron(program, reach, folder);
  return { folder, code, given: () => readFileSync(join(folder, 'given'), 'utf8') };
}

test('an Electron that cannot start is no run of the application', async () => {
  // No time passes on the clock, so 0 ms is below both limits: 1000 for exit code 0, and 10,000
  // for code 1 or a signal, which leaves the code null.
  for (const end of ['exit 0', 'exit 1', 'kill -TRAP $$']) expect(await run(end).code, end).toBeUndefined();
  // Without the execute bit the spawn fails, which arrives as an error event and not as an exit.
  expect(await run('', undefined, 0o644).code).toBeUndefined();
});

test('whatever ran longer ends with its own code, and so does a second start beside it', async () => {
  const first = run('until [ -e "$(dirname $0)/../end" ]; do sleep 0.01; done; exit 3');
  // The first run noted its start before this, so it has lasted exactly the 10,000 ms that code 3
  // needs.
  vi.advanceTimersByTime(10_000);
  // This one lasts 0 ms, yet its 0 counts because another start holds the same folder. Its script
  // also makes the file that the first one waits for.
  expect(await run('touch "$(dirname $0)/../end"', first.folder).code).toBe(0);
  expect(await first.code).toBe(3);
});

test('a development run has a folder of its own and is never a plain Node.js', async () => {
  process.env.ELECTRON_RUN_AS_NODE = '1';
  onTestFinished(() => void delete process.env.ELECTRON_RUN_AS_NODE);
  const { code, folder, given } = run('exit 0');
  await code;
  expect(given()).toContain(`VOSTREL_USER_DATA=${join(folder, 'electron')}\n`);
  expect(given()).toContain('--a-switch');
  expect(given()).not.toContain('ELECTRON_RUN_AS_NODE');
  const isRoot = process.platform === 'linux' && process.getuid?.() === 0;
  if (isRoot) expect(given()).toContain('--no-sandbox');
});
