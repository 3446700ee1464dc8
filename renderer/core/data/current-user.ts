import { useQuery } from '@tanstack/react-query';
import { requireData } from '../transport/require-data.ts';
import { currentUserKey } from './query-keys.ts';
import { api } from './service-calls.ts';

export type CurrentUser = { id: string };

export const fetchCurrentUser = () => api.get<CurrentUser>('/users/me');

export function useCurrentUser(options: { enabled?: boolean } = {}) {
  return useQuery({
    queryKey: currentUserKey,
    queryFn: async () => requireData((await fetchCurrentUser()).data),
    enabled: options.enabled,
  });
}
