/** One measured value with the most that it may be; limits in `ms` and `ms/frame` are scaled to the machine's speed. */
export type Figure = { name: string; value: number; limit: number; unit: string };

/**
 * Measures two things in turns and answers the shortest time of each: whatever else the machine does can only
 * add to it.
 */
export async function compare(
  rounds: number,
  first: () => Promise<number>,
  second: () => Promise<number>,
): Promise<[number, number]> {
  let shortest: [number, number] = [Infinity, Infinity];
  for (let round = 0; round < rounds; round += 1)
    shortest = [Math.min(shortest[0], await first()), Math.min(shortest[1], await second())];
  return shortest;
}

export async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
