/*
 * Holds the choice to keep the results and sends one cancel request at a time. A failure goes to
 * `onFailure`, and either outcome allows another stop.
 */
import { useRef, useState } from 'react';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryWorker } from './use-discovery-worker.ts';

type Options = { worker: DiscoveryWorker; ids: DiscoveryRunRef; onFailure: (error: unknown) => void };

/** Ends the exploration once, with or without what it has found so far. */
export function useDiscoveryStop({ worker, ids, onFailure }: Options) {
  const [preserveResults, setPreserveResults] = useState(true);
  // A ref changes at once, whereas two quick clicks before the next render would both see the old
  // value of a state.
  const isStopping = useRef(false);
  return {
    preserveResults,
    setPreserveResults,
    stop: () => {
      if (isStopping.current) return;
      isStopping.current = true;
      // Each accepted stop has its own key, and takes `preserveResults` as it was in the render
      // that supplied this function.
      const intent = { idempotencyKey: crypto.randomUUID(), preserveResults };
      worker.cancel
        .mutateAsync({ ...ids, intent })
        .catch(onFailure)
        .finally(() => {
          isStopping.current = false;
        });
    },
  };
}
