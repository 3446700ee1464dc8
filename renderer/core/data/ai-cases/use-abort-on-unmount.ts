import { useCallback, useEffect, useRef } from 'react';

type Runner = <Result>(work: (signal: AbortSignal) => Promise<Result>) => Promise<Result>;

/** Runs requests, and aborts them when the screen goes away. */
export function useAbortOnUnmount(): Runner {
  const pending = useRef(new Set<AbortController>());
  useEffect(() => {
    const controllers = pending.current;
    return () => {
      for (const controller of controllers) controller.abort();
    };
  }, []);

  return useCallback(async (work) => {
    const controller = new AbortController();
    pending.current.add(controller);
    try {
      return await work(controller.signal);
    } finally {
      pending.current.delete(controller);
    }
  }, []);
}
