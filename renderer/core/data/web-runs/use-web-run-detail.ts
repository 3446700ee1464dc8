import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { isTerminalWebRun, type WebRunCancelRequest } from '../../../../shared/contracts/web-runs/web-run.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { invalidate } from '../cached-views.ts';
import { mergeWebRunEvents, type WebRunDetail } from './merge-web-run-events.ts';
import { cancelWebRun, fetchWebRunContext, fetchWebRunView } from './web-run-api.ts';
import { webExecutionKeys, webRunKeys } from './web-run-keys.ts';

/** Follows a run, event by event, until nothing about it can change any more. */
export function useWebRunDetail(projectId: string, runId: string, enabled: boolean, visible = true) {
  const client = useQueryClient();
  const queryKey = webRunKeys.detail(projectId, runId);
  const known = () => client.getQueryData<WebRunDetail>(queryKey);
  return useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      const page = await fetchWebRunView(projectId, runId, known()?.state.nextSequence, signal);
      return mergeWebRunEvents(known(), page);
    },
    enabled: enabled && projectId !== '' && runId !== '',
    retry: false,
    staleTime: 0,
    refetchInterval: ({ state: { data, error } }) => {
      if (isFinalFailure(error) || (data && isSettled(data))) return false;
      return visible ? 2000 : 10_000;
    },
    refetchIntervalInBackground: true,
  });
}

const isSettled = ({ state: { run, cleanupConfirmed, hasMore } }: WebRunDetail) =>
  isTerminalWebRun(run.status) && cleanupConfirmed && !hasMore;

/** What the viewer of a run may know and do. */
export function useWebRunContext(projectId: string, runId: string, enabled: boolean) {
  return useQuery({
    queryKey: webExecutionKeys.context(projectId, runId),
    queryFn: ({ signal }) => fetchWebRunContext(projectId, runId, signal),
    enabled: enabled && projectId !== '' && runId !== '',
    retry: false,
    staleTime: 0,
    // It doesn't change, but the page isn't whole without it.
    refetchInterval: ({ state: { error } }) => (error && !isFinalFailure(error) ? 10_000 : false),
  });
}

/** Asks the service to end a run, on whichever computer it is. */
export function useCancelWebRun(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: webRunKeys.cancel(projectId),
    mutationFn: ({ runId, input }: { runId: string; input: WebRunCancelRequest }) =>
      cancelWebRun(projectId, runId, input),
    onSuccess: async (view, { runId }) => {
      const queryKey = webRunKeys.detail(projectId, runId);
      const known = client.getQueryData<WebRunDetail>(queryKey);
      // If newer events were read meanwhile, the answer is outdated and can't be merged; the run was stopped all the
      // same.
      const isCurrent = !known || view.lastSequence >= known.state.nextSequence;
      if (isCurrent) client.setQueryData(queryKey, mergeWebRunEvents(known, view));
      await invalidate(client, webRunKeys.project(projectId));
    },
    onError: showApiErrorModal,
  });
}
