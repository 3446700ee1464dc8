import type { ChildProcess } from 'node:child_process';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { afterAll, beforeEach } from 'vitest';

/*
 * Whatever process a test starts ends with it at the latest, also when it fails or hangs: left running it would
 * slow down every test after it. What is started for several tests ends with their file.
 */
const running = new Set<ChildProcess>();
subscribe('child_process', watch);

// Registered before all others, these run after them, so that a test can still end its processes gently.
beforeEach(({ onTestFinished }) => {
  const before = new Set(running);
  onTestFinished(() => endAll([...running].filter((process) => !before.has(process))));
});
afterAll(async () => {
  await endAll([...running]);
  // The next file of the same worker watches for itself.
  unsubscribe('child_process', watch);
});

function watch(message: unknown): void {
  const { process } = message as { process: ChildProcess };
  running.add(process);
  process.once('exit', () => running.delete(process));
}

async function endAll(processes: ChildProcess[]): Promise<void> {
  await Promise.all(processes.filter(({ pid }) => pid !== undefined).map(end));
}

function end(process: ChildProcess): Promise<void> {
  return new Promise((resolve) => {
    process.once('exit', () => resolve());
    process.kill('SIGKILL');
  });
}
