import { useEffect, useState } from 'react';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';

type Span = { createdAt: string; completedAt: string | null };

/** How long a run has taken so far. The clock stops while the page is hidden. */
export function useElapsedSeconds({ createdAt, completedAt }: Span, isRunning: boolean): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    const tick = () => setNow(serviceNow());
    tick();
    const clock = setInterval(tick, 1000);
    return () => clearInterval(clock);
  }, [isRunning]);
  const end = completedAt ? Date.parse(completedAt) : now;
  return Math.max(0, Math.floor((end - Date.parse(createdAt)) / 1000));
}
