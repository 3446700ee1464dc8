import { availableParallelism } from 'node:os';

const processorsEach = 2;
const memoryEach = 1.5e9;

/**
 * How many journeys the machine has room for: each runs a browser, the application and a service. Counted are the
 * processors and the memory that this process may use, not those that are there.
 */
export function journeysAtOnce(): number {
  const room = Math.min(availableParallelism() / processorsEach, process.availableMemory() / memoryEach);
  return Math.max(1, Math.floor(room));
}
