import { type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';

type Change<State> = Partial<State> | ((known: State) => Partial<State>);

/**
 * State that a screen keeps in the query cache until the session ends. It is still there when the user comes back,
 * and takes in the outcome of requests that ended meanwhile.
 */
export function useCachedState<State extends object>(queryKey: QueryKey, initial: State) {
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
