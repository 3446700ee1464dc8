import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { COMPUTER_QUERY_OPTIONS, computerKeys } from './computer-reads.ts';

const checkIntervalMs = 1800_000;

/** Has the main process look for a newer version now and every half hour. */
export function useUpdateChecks(): void {
  useEffect(() => {
    // Offline there is nothing to find; the next look comes by itself.
    const check = () =>
      void getDesktopBridge()
        .checkUpdates()
        .catch(() => {});
    check();
    const timer = setInterval(check, checkIntervalMs);
    return () => clearInterval(timer);
  }, []);
}

/** How far the main process is with an update; a download shows its progress. */
export function useUpdateStatus() {
  return useQuery({
    ...COMPUTER_QUERY_OPTIONS,
    queryKey: computerKeys.update,
    queryFn: () => getDesktopBridge().getUpdateStatus(),
    refetchInterval: 1000,
  }).data;
}
