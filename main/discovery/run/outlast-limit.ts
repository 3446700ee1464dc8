import { pause, systemClock } from './clock.ts';
import { isLimitRefusal } from './passing-refusal.ts';

/** A limited model answers again when its minute is over. */
export const limitedMs = 65_000;

/** Asks a model that is limited once more when it no longer is. */
export async function outlastLimit<Reply>(signal: AbortSignal, ask: () => Promise<Reply>): Promise<Reply> {
  try {
    return await ask();
  } catch (error) {
    if (!isLimitRefusal(error)) throw error;
    await pause(systemClock, limitedMs, signal);
    return ask();
  }
}
