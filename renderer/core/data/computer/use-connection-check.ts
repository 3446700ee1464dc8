import { useMutation } from '@tanstack/react-query';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** Measures how long the main process takes to answer. */
export function useConnectionCheck() {
  const { data, mutate, isPending } = useMutation({
    mutationFn: async () => {
      const start = performance.now();
      const { timestamp } = await getDesktopBridge().ping();
      return { timestamp, latency: Math.round(performance.now() - start) };
    },
  });
  return {
    latency: data?.latency ?? 0,
    timestamp: data?.timestamp,
    isChecking: isPending,
    check: () => mutate(),
  };
}
