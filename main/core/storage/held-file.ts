import { setTimeout as wait } from 'node:timers/promises';

const heldCodes = ['EACCES', 'EBUSY', 'EPERM'];

/** Two seconds in all. The first are short, as the whole process waits with whoever cannot be asynchronous. */
const pausesMs = [5, 10, 20, 40, 80, 160, 320, 640, 725];

/** On Windows nobody can replace or remove a file that a virus scanner looks into, which it does with each new one. */
const mayPass = (error: unknown) =>
  process.platform === 'win32' && heldCodes.includes((error as NodeJS.ErrnoException).code ?? '');

/** Changes a file as soon as no other program holds it, and fails as the system does if that takes too long. */
export function changeHeldFileSync<Result>(change: () => Result): Result {
  for (const pause of pausesMs) {
    try {
      return change();
    } catch (error) {
      if (!mayPass(error)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause);
    }
  }
  return change();
}

export async function changeHeldFile<Result>(change: () => Promise<Result>): Promise<Result> {
  for (const pause of pausesMs) {
    try {
      return await change();
    } catch (error) {
      if (!mayPass(error)) throw error;
      await wait(pause);
    }
  }
  return change();
}
