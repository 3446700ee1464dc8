import { RequestCancelled } from './request-failure.ts';

type Release = () => void;

/** Lets `limit` holders in at a time and the others wait in the order they came. */
export function createSlotGate(limit: number): (signal?: AbortSignal) => Promise<Release> {
  const waiting: (() => void)[] = [];
  let taken = 0;

  function take(): Release {
    taken += 1;
    let held = true;
    return () => {
      if (!held) return;
      held = false;
      taken -= 1;
      waiting.shift()?.();
    };
  }

  return async (signal) => {
    if (signal?.aborted) throw new RequestCancelled();
    if (taken < limit) return take();
    return new Promise<Release>((resolve, reject) => {
      const grant = () => {
        signal?.removeEventListener('abort', leave);
        resolve(take());
      };
      const leave = () => {
        waiting.splice(waiting.indexOf(grant), 1);
        reject(new RequestCancelled());
      };
      waiting.push(grant);
      signal?.addEventListener('abort', leave, { once: true });
    });
  };
}
