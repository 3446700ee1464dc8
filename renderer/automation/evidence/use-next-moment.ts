import { useEffect, useReducer } from 'react';
import { serviceNow } from '../../../shared/contracts/service-time.ts';

const longestTimer = 2 ** 31 - 1;

/** Renders again as soon as the next of these moments has passed. */
export function useNextMoment(moments: readonly string[]): void {
  const [turn, passTurn] = useReducer((count: number) => count + 1, 0);
  const all = moments.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn waits for the next moment.
  useEffect(() => {
    const now = serviceNow();
    const next = Math.min(
      ...all
        .split(',')
        .map(Date.parse)
        .filter((moment) => moment > now),
    );
    if (!Number.isFinite(next)) return undefined;
    const timer = setTimeout(passTurn, Math.min(next - now + 1, longestTimer));
    return () => clearTimeout(timer);
  }, [all, turn]);
}
