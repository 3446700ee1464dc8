import { useDidUpdate } from '@mantine/hooks';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryPreview } from '../../../../shared/contracts/discovery/discovery-preview.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { discoveryClient } from './discovery-client.ts';
import { discoveryKeys } from './discovery-keys.ts';
import { isFinalRefusal } from './is-final-refusal.ts';

/**
 * What the device shows during a run. Each picture crosses the bridge only once, and none is kept after the screen
 * has closed. While nobody watches, it is read only until the picture that a question is about has come.
 */
export function useDiscoveryPreview(
  projectId: string,
  runId: string,
  phase: DiscoveryState['phase'],
  isWatched: boolean,
  askedRef?: string,
) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = discoveryKeys.preview(scope, projectId, runId);

  useDidUpdate(() => {
    void client.invalidateQueries({ queryKey, exact: true });
  }, [phase]);

  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey,
    queryFn: async ({ signal }) => {
      const known = client.getQueryData<DiscoveryPreview | null>(queryKey);
      const afterRevision = known?.revision;
      const news = await discoveryClient.preview({
        projectId,
        runId,
        ...(afterRevision && { afterRevision }),
      });
      signal.throwIfAborted();
      if (news !== 'unchanged') return news;
      if (!known) throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
      return known;
    },
    enabled: (isWatched || askedRef !== undefined) && runId !== '',
    gcTime: 0,
    refetchInterval({ state: { data, error } }) {
      const isAwaited = askedRef !== undefined && !data?.unavailable && data?.frame?.captureRef !== askedRef;
      return (isWatched || isAwaited) && !isFinalRefusal(error) && 1000;
    },
  });
}
