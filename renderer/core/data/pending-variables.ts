import { type QueryKey, useMutationState } from '@tanstack/react-query';

/** What the writes under this key ask for that are still under way, the oldest first. */
export function usePendingVariables<Variables>(mutationKey: QueryKey): Variables[] {
  return useMutationState({
    filters: { mutationKey, status: 'pending' },
    select: (mutation) => mutation.state.variables as Variables,
  });
}
