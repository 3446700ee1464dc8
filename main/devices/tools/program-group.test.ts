/*
 * Starts a real shell with a child in the background and checks that aborting ends both.
 */
import { expect, test, vi } from 'vitest';
import { ProgramGroup } from './program-group.ts';

const isAlive = (pid: number) => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

test('a program that does not want to end is killed with all that it started', async () => {
  const stop = new AbortController();
  let output = '';
  // The ignored TERM is inherited by `sleep`, so only the SIGKILL after the grace of 1 ms ends
  // them. `$!` prints the pid of `sleep`.
  const program = new ProgramGroup('sh', ['-c', 'trap "" TERM; sleep 1000 & echo $!; wait; wait'], {
    environment: process.env,
    signal: stop.signal,
    graceMs: 1,
    onOutput: (text) => {
      output += text;
    },
  });
  await vi.waitFor(() => expect(output).toMatch(/^\d+\n$/));
  expect(isAlive(Number(output))).toBe(true);
  stop.abort();
  expect(await program.ended).toBeNull();
  await vi.waitFor(() => expect(isAlive(Number(output))).toBe(false));
});
