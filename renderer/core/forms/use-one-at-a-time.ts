import { useRef } from 'react';

/** Ignores calls while one is running: Enter pressed twice counts once, even before the first press shows. */
export function useOneAtATime<Arguments extends unknown[]>(run: (...values: Arguments) => Promise<void>) {
  const isRunning = useRef(false);
  return async (...values: Arguments): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    try {
      await run(...values);
    } finally {
      isRunning.current = false;
    }
  };
}
