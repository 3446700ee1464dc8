import { type QueryKey, useInfiniteQuery, useMutation } from '@tanstack/react-query';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import type { MobileAutomationApi } from './mobile-automation-api.ts';

/** Where the files of attempts come from. */
export type EvidenceApi = Pick<MobileAutomationApi, 'artifacts' | 'artifactContent'>;

/** The files that an attempt left behind, page by page, and what one of them holds. */
export function useAttemptEvidence(
  api: EvidenceApi,
  scopeKey: QueryKey,
  attemptId: string,
  enabled: boolean,
) {
  return {
    files: useInfiniteQuery({
      ...DESKTOP_QUERY_DEFAULTS,
      queryKey: [...scopeKey, 'evidence', attemptId],
      queryFn: ({ pageParam, signal }) => api.artifacts(attemptId, pageParam, signal),
      initialPageParam: undefined as string | undefined,
      getNextPageParam: ({ nextCursor }) => nextCursor ?? undefined,
      enabled: enabled && attemptId !== '',
      refetchInterval: 30_000,
    }),
    content: useMutation({
      mutationFn: ({ id, signal }: { id: string; signal: AbortSignal }) => api.artifactContent(id, signal),
      gcTime: 0,
    }),
  };
}
