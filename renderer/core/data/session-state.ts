import { type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';

type Change<State> = Partial<State> | ((known: State) => Partial<State>);

/**
 * What a screen knows beside the service's records, kept with these until the session ends: it is still there when
 * the user comes back, and takes in what was under way meanwhile.
 */
export function useSessionState<State extends object>(queryKey: QueryKey, initial: State) {
  const client = useQueryClient();
  const { data = initial } = useQuery<State>({
    queryKey,
    queryFn: skipToken,
    initialData: initial,
    staleTime: 'static',
    gcTime: Infinity,
  });
  const change = (news: Change<State>) =>
    client.setQueryData<State>(queryKey, (known = initial) => ({
      ...known,
      ...(typeof news === 'function' ? news(known) : news),
    }));
  return [data, change] as const;
}
