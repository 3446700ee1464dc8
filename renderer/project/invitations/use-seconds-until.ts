import { useInterval } from '@mantine/hooks';
import { useLayoutEffect, useState } from 'react';
import { serviceNow } from '../../../shared/contracts/service-time.ts';

/** Counts down to a moment of the service, and rests once that has come. */
export function useSecondsUntil(moment: number): number {
  const [now, setNow] = useState(serviceNow);
  const seconds = Math.max(0, Math.ceil((moment - now) / 1000));
  const { start, stop } = useInterval(() => setNow(serviceNow()), 1000);
  const isWaiting = seconds > 0;
  useLayoutEffect(() => {
    if (!isWaiting) return undefined;
    // The last reading is as old as the rest was long.
    setNow(serviceNow());
    start();
    return stop;
  }, [isWaiting, start, stop]);
  return seconds;
}
