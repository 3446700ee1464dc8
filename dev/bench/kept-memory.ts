import { setTimeout as wait } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** After this time no command's time limit is pending any more. */
const limitsPassedMs = 11_000;

/** The megabytes that this process holds on to once garbage is collected. */
export async function readKeptMemory(): Promise<number> {
  await wait(limitsPassedMs);
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc') as () => void;
  // What others watch over is let go in turns, each after the one before.
  for (let turn = 0; turn < 5; turn += 1) {
    collectGarbage();
    await wait(20);
  }
  const { heapUsed, external } = process.memoryUsage();
  return (heapUsed + external) / 1e6;
}
