import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { fetchWebRunEvidence } from './web-run-api.ts';
import { webExecutionKeys } from './web-run-keys.ts';

type Options = {
  projectId: string;
  runId: string;
  /** Only the pictures of this step of the test case. */
  sourceStepId?: string | undefined;
  enabled: boolean;
  /** Pictures may still arrive. */
  polling: boolean;
  visible: boolean;
  /** Whenever this text changes, the list is read again. */
  revision: string;
};

/** The list of a run's screenshots. It isn't kept after its screen has closed, as the right to see it may end. */
export function useWebRunEvidence({ projectId, runId, sourceStepId, ...options }: Options) {
  const list = useQuery({
    queryKey: [...webExecutionKeys.evidence(projectId, runId), sourceStepId ?? ''],
    queryFn: ({ signal }) => fetchWebRunEvidence(projectId, runId, signal, sourceStepId),
    enabled: options.enabled && projectId !== '' && runId !== '',
    retry: false,
    staleTime: 0,
    gcTime: 0,
    refetchInterval: ({ state: { data, error } }) => {
      if (!options.polling || isFinalFailure(error) || data?.pendingCount === 0) return false;
      return options.visible ? 10_000 : 20_000;
    },
    refetchIntervalInBackground: true,
  });
  const readAgain = useEffectEvent(() => void (options.enabled && list.refetch()));
  const lastRevision = useRef(options.revision);
  useEffect(() => {
    if (lastRevision.current !== options.revision) readAgain();
    lastRevision.current = options.revision;
  }, [options.revision]);
  return list;
}
