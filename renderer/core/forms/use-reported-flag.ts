import { useEffect, useEffectEvent } from 'react';

/** Tells the frame around a screen a flag of it whenever that changes, and false when the screen goes away. */
export function useReportedFlag(flag: boolean, report: (flag: boolean) => void): void {
  const tell = useEffectEvent(report);
  useEffect(() => {
    tell(flag);
    return () => tell(false);
  }, [flag]);
}
