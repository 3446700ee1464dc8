import { useInfiniteQuery } from '@tanstack/react-query';
import { isTerminalWebRun } from '../../../../shared/contracts/web-runs/web-run.ts';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { fetchWebRuns } from './web-run-api.ts';
import { webRunKeys } from './web-run-keys.ts';

/** The runs of a test record, the newest first, read again as long as one of them goes on. */
export function useWebRunHistory(projectId: string, recordId: string, enabled: boolean, visible: boolean) {
  return useInfiniteQuery({
    queryKey: webRunKeys.history(projectId, recordId),
    queryFn: ({ pageParam, signal }) => fetchWebRuns(projectId, { recordId, beforeId: pageParam }, signal),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextBeforeId }) => nextBeforeId,
    enabled: enabled && recordId !== '',
    retry: false,
    refetchInterval: ({ state: { data, error } }) => {
      const goesOn = data?.pages.some(({ runs }) => runs.some((run) => !isTerminalWebRun(run.status)));
      if (isFinalFailure(error) || !goesOn) return false;
      return visible ? 2000 : 10_000;
    },
    refetchIntervalInBackground: true,
  });
}
