import { type QueryKey, useMutationState } from '@tanstack/react-query';

/** The variables of all unfinished writes under this key, the oldest first. */
export function usePendingVariables<Variables>(mutationKey: QueryKey): Variables[] {
  return useMutationState({
    filters: { mutationKey, status: 'pending' },
    select: (mutation) => mutation.state.variables as Variables,
  });
}
