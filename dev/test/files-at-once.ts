import { availableParallelism } from 'node:os';

/** Most journeys, and many other tests, wait half of their time for one another's processes. */
const filesPerProcessor = 1.5;
const memoryEach = 1e9;

/**
 * How many files of tests the machine has room for: a journey runs a browser, the application and a service. Counted
 * are the processors and the memory that this process may use, not those that are there.
 */
export function filesAtOnce(): number {
  const room = Math.min(availableParallelism() * filesPerProcessor, process.availableMemory() / memoryEach);
  return Math.max(1, Math.floor(room));
}
