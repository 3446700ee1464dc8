import { spawn } from 'node:child_process';

/**
 * Starts a program that outlives the application; nobody waits for its end. The answer tells whether it has failed
 * since: a program that ends well may only have handed its work on.
 */
export function spawnDetached(program: string, args: readonly string[]): Promise<() => boolean> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { detached: true, stdio: 'ignore' });
    let hasFailed = false;
    child.once('error', (cause) => reject(new Error('BOOT_FAILED', { cause })));
    child.once('exit', (code) => {
      hasFailed = code !== 0;
    });
    child.once('spawn', () => {
      child.unref();
      resolve(() => hasFailed);
    });
  });
}
