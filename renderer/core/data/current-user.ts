import { queryOptions, useQuery } from '@tanstack/react-query';
import { requireData } from '../transport/require-data.ts';
import { currentUserKey } from './query-keys.ts';
import { api } from './service-calls.ts';

export type CurrentUser = { id: string };

export const fetchCurrentUser = () => api.get<CurrentUser>('/users/me');

export const currentUserQuery = queryOptions({
  queryKey: currentUserKey,
  queryFn: async () => requireData((await fetchCurrentUser()).data),
});

export function useCurrentUser(options: { enabled?: boolean } = {}) {
  return useQuery({ ...currentUserQuery, enabled: options.enabled });
}
