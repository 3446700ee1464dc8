import { useState } from 'react';

/** Reads again when the user asks for it. What is read by itself every few seconds shows no progress. */
export function useReload(refetch: () => Promise<unknown>) {
  const [isReloading, setIsReloading] = useState(false);
  const reload = () => {
    setIsReloading(true);
    void refetch().finally(() => setIsReloading(false));
  };
  return { isReloading, reload };
}
