import { useEffect, useEffectEvent, useState } from 'react';

/** When the list is read again after the end of the attempt. Later files appear with the usual refresh. */
const delays = [0, 1000, 3000, 7000, 15_000];

/**
 * Reads the list again soon after an attempt has ended: the last picture arrives late, and would seem to be missing.
 */
export function useArrivingFiles(isOver: boolean, hasFiles: boolean, look: () => void): void {
  const [wasOver] = useState(isOver);
  const isAwaited = isOver && !wasOver && !hasFiles;
  const lookAgain = useEffectEvent(look);
  useEffect(() => {
    if (!isAwaited) return undefined;
    const timers = delays.map((delay) => setTimeout(() => lookAgain(), delay));
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }, [isAwaited]);
}
