import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/** Reads again whatever failed on screen once the service, which the project list asks all the time, answers. */
export function useRecovery(isServiceGone: boolean): void {
  const client = useQueryClient();
  useEffect(() => {
    if (isServiceGone) return;
    void client.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' });
  }, [isServiceGone, client]);
}
