import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/** Once the service answers again, reads everything on screen that had failed. */
export function useReadAfterOutage(isServiceGone: boolean): void {
  const client = useQueryClient();
  useEffect(() => {
    if (isServiceGone) return;
    void client.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' });
  }, [isServiceGone, client]);
}
