import {
  type InfiniteData,
  useInfiniteQuery,
  useIsMutating,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { isRefusedByService } from '../../transport/is-refused-by-service.ts';
import { useCachedState } from '../cached-state.ts';
import { editView, invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { failureAnalysisApi as api, isOfContext, protocolFault } from './failure-analysis-api.ts';
import type {
  FailureAnalysisContext,
  FailureAnalysisPreview,
  FailureAnalysisRecord,
  FailureAnalysisRequest,
} from './failure-analysis-records.ts';

type Unanswered = {
  /** Sent, and perhaps paid for, but nobody knows what became of it. It can be sent again as it is. */
  unanswered?: FailureAnalysisRequest;
};

type Pages = InfiniteData<FailureAnalysisPreview>;

const options = { ...DESKTOP_QUERY_DEFAULTS, refetchOnWindowFocus: false };

const keyOf = (scope: DesktopScope, context: FailureAnalysisContext) => [
  ...automationQueryKeys.root(scope, context.projectId),
  'failure-analysis',
  context.runId,
  context.attemptId,
  context.locale,
];

/** What can be analysed of an attempt, the analyses made so far, and one of them. */
export function useFailureAnalysis(context: FailureAnalysisContext, analysisId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const key = keyOf(scope, context);
  const previewKey = [...key, 'preview'];
  const pagesKey = [...previewKey, 'history-v1'];

  const preview = useInfiniteQuery({
    ...options,
    queryKey: pagesKey,
    queryFn: ({ pageParam, signal }) => api.preview({ ...context, cursor: pageParam }, signal),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    enabled,
  });
  const result = useQuery({
    ...options,
    queryKey: [...key, 'result', analysisId],
    queryFn: async ({ signal }) => {
      const record = await api.result({ projectId: context.projectId, analysisId }, signal);
      if (!isOfContext(record, context)) throw protocolFault();
      editView<Pages>(client, pagesKey, (pages) => showStatus(pages, record));
      return record;
    },
    enabled: enabled && analysisId !== '',
    refetchInterval: ({ state }) =>
      state.data?.status === 'PROCESSING' && state.status !== 'error' ? 2000 : false,
  });
  const requestKey = [...key, 'request'];
  const [{ unanswered }, keep] = useCachedState<Unanswered>([...key, 'unanswered'], {});
  const request = useMutation({
    mutationKey: requestKey,
    mutationFn: (body: FailureAnalysisRequest) => api.request(body),
    gcTime: 0,
    onMutate: (body) => keep({ unanswered: body }),
    onSuccess: (record) => {
      keep({ unanswered: undefined });
      client.setQueryData([...key, 'result', record.id], record);
      void invalidate(client, previewKey);
    },
    onError: (error) => {
      if (!isRefusedByService(error)) return;
      keep({ unanswered: undefined });
      // Most likely the evidence has changed since it was read.
      void invalidate(client, previewKey);
    },
  });

  const pages = preview.data?.pages ?? [];
  const listed = pages.flatMap(({ recentAnalyses }) => recentAnalyses);
  return {
    preview,
    evidence: pages[0],
    // A new analysis moves the others on, so that two pages may list the same one.
    history: [...new Map(listed.map((entry) => [entry.id, entry])).values()],
    result,
    request,
    /** Also true for a request that was sent before the screen was left and opened again. */
    isRequesting: useIsMutating({ mutationKey: requestKey }) > 0,
    /** The same without waiting for the next rendering, for a quick second press. */
    isBeingSent: () => client.isMutating({ mutationKey: requestKey }) > 0,
    unanswered,
  };
}

/** Puts the status into the list, which would otherwise go on saying that the analysis is being made. */
function showStatus(
  pages: Pages,
  { id, evidenceHash, status, contentRedactedAt }: FailureAnalysisRecord,
): Pages {
  return {
    ...pages,
    pages: pages.pages.map((page) => {
      if (page.evidenceHash !== evidenceHash) return page;
      const recentAnalyses = page.recentAnalyses.map((entry) =>
        entry.id === id ? { ...entry, status, contentRedactedAt } : entry,
      );
      return { ...page, recentAnalyses };
    }),
  };
}
