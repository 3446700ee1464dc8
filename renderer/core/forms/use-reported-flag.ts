import { useEffect, useEffectEvent } from 'react';

/** Reports a flag of a screen to what is around it whenever the flag changes, and false when the screen goes away. */
export function useReportedFlag(flag: boolean, report: (flag: boolean) => void): void {
  const tell = useEffectEvent(report);
  useEffect(() => {
    tell(flag);
    return () => tell(false);
  }, [flag]);
}
