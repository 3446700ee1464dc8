import { availableParallelism } from 'node:os';

const memoryEach = 1e9;

/**
 * How many files of tests the machine has room for, by how many processors each keeps busy. More of them only make each
 * other exceed the application's own time limits. Counted are the processors and the memory that this process may use,
 * not those that are there.
 */
export function filesAtOnce(processorsEach: number): number {
  const room = Math.min(availableParallelism() / processorsEach, process.availableMemory() / memoryEach);
  return Math.max(1, Math.floor(room));
}
