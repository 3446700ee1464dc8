import { useQuery, useQueryClient } from '@tanstack/react-query';
import type { AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryKeys } from './discovery-keys.ts';
import { isFinalRefusal } from './is-final-refusal.ts';

type TraceLog = {
  events: AiTraceEvent[];
  nextSequence: number;
  hasMore: boolean;
  /** Whether earlier events had to make room. */
  isCut: boolean;
};

export const mostEvents = 200;
const pageSize = 4;

/** What a run has sent to the AI and got back lately, read page by page as it grows. */
export function useDiscoveryAiTraces(projectId: string, runId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = discoveryKeys.aiTraces(scope, projectId, runId);

  const traces = useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey,
    queryFn: async ({ signal }): Promise<TraceLog> => {
      const known = client.getQueryData<TraceLog>(queryKey);
      const afterSequence = known?.nextSequence ?? 0;
      const page = await discoveryClient.traces(projectId, runId, { afterSequence, limit: pageSize }, signal);
      const { nextSequence, hasMore } = page;
      const events = merge(known?.events ?? [], page.events);
      const isCut = known?.isCut === true || events.length > mostEvents;
      return { events: events.slice(-mostEvents), nextSequence, hasMore, isCut };
    },
    enabled: enabled && runId !== '',
    gcTime: 0,
    refetchInterval: ({ state: { data, error } }) => {
      if (isFinalRefusal(error)) return false;
      return data?.hasMore && !error ? 100 : 2000;
    },
  });
  return {
    ...traces,
    /** Reads everything anew. */
    reload: () => client.resetQueries({ queryKey, exact: true }),
  };
}

function merge(known: AiTraceEvent[], page: AiTraceEvent[]): AiTraceEvent[] {
  const knownIds = new Set(known.map(({ eventId }) => eventId));
  const news = page.filter(({ eventId }) => !knownIds.has(eventId));
  return news.length > 0 ? [...known, ...news] : known;
}
