import { useEffect, useEffectEvent, useState } from 'react';

/** From the end of the attempt on, less and less often; after that the usual look has to do. */
const delays = [0, 1000, 3000, 7000, 15_000];

/** The last picture is still on its way when its attempt ends; whoever watches shall not take it for missing. */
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
