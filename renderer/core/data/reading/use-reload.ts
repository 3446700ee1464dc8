import { useState } from 'react';

/**
 * Reads again when the user asks for it. Progress shows only then, not while data is read again by itself every few
 * seconds.
 */
export function useReload(refetch: () => Promise<unknown>) {
  const [isReloading, setIsReloading] = useState(false);
  const reload = () => {
    setIsReloading(true);
    void refetch().finally(() => setIsReloading(false));
  };
  return { isReloading, reload };
}
