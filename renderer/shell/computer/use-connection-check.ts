/*
 * Times one round trip to the main process on demand and hands out the reply with the rounded
 * milliseconds; both are null until a ping succeeds.
 */
import { useMutation } from '@tanstack/react-query';
import { requireBridge } from '../../core/native-ports/require-bridge.ts';

/** Measures how long the main process takes to answer. */
export function useConnectionCheck() {
  const { data, mutate, isPending } = useMutation({
    mutationFn: async () => {
      const start = performance.now();
      const reply = await requireBridge().ping();
      return { reply, latency: Math.round(performance.now() - start) };
    },
  });
  return {
    pingResult: data?.reply ?? null,
    pingLatency: data?.latency ?? null,
    pinging: isPending,
    onPing: () => mutate(),
  };
}
