import { useMutation } from '@tanstack/react-query';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** Measures how long the service takes to answer. */
export function useConnectionCheck() {
  const { data, mutate, isPending } = useMutation({
    mutationFn: async () => {
      const start = performance.now();
      // Without an answer of the service this fails; a login that has ended is an answer too.
      const isReached = await getDesktopBridge()
        .getSession()
        .then(() => true)
        .catch(() => false);
      return { isReached, timestamp: Date.now(), latency: Math.round(performance.now() - start) };
    },
  });
  return { result: data, isChecking: isPending, check: () => mutate() };
}
