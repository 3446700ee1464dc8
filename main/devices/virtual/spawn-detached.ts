import { spawn } from 'node:child_process';

/** Starts a program that outlives the application; nobody waits for its end. */
export function spawnDetached(program: string, args: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { detached: true, stdio: 'ignore' });
    child.once('error', (cause) => reject(new Error('BOOT_FAILED', { cause })));
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });
}
