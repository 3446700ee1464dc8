import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { findWebScriptGenerationByKey } from '../../../core/data/web-runs/web-generation-api.ts';
import {
  generationMatchesPointer,
  type WebGenerationPointer,
} from '../../../core/data/web-runs/web-generation-pointer.ts';
import { webScriptGenerationKeys } from '../../../core/data/web-runs/web-run-keys.ts';
import type { WebScriptGeneration } from '../../../core/data/web-runs/web-script-generation.ts';

/** How long a request that got no answer may still turn up at the service. */
const patience = 150_000;

type Options = {
  scopeKey: string;
  pointer: WebGenerationPointer | null;
  opened: boolean;
  /** Called when there is no such generation and none will come. */
  onMissing: (pointer: WebGenerationPointer) => void;
};

/** Finds the generation of a pointer by its key, even if the reply to the request was lost. */
export function useGenerationLookup(projectId: string, { scopeKey, pointer, opened, onMissing }: Options) {
  const client = useQueryClient();
  const idempotencyKey = pointer?.idempotencyKey ?? '';
  const lastMoment = pointer ? Date.parse(pointer.createdAt) + patience : 0;
  const isWanted = opened && pointer !== null;
  const lookup = useQuery({
    queryKey: webScriptGenerationKeys.lookup(projectId, scopeKey, idempotencyKey),
    queryFn: async ({ signal }) => {
      const job = await findWebScriptGenerationByKey(projectId, idempotencyKey, signal);
      if (job && pointer && !generationMatchesPointer(job, pointer))
        throw new Error('WEB_GENERATION_SCOPE_CHANGED');
      // The generation is read under this key from now on. What is already there is newer.
      const detailKey = webScriptGenerationKeys.detail(projectId, job?.id ?? '', scopeKey);
      if (job) client.setQueryData<WebScriptGeneration>(detailKey, (known) => known ?? job);
      return job;
    },
    enabled: isWanted,
    retry: false,
    gcTime: 0,
    refetchInterval: ({ state }) => (!state.data && Date.now() < lastMoment ? 1000 : false),
  });
  const failure = useStandingFailure(lookup);

  async function lookAgain() {
    const { isSuccess, data } = await lookup.refetch();
    if (pointer && isSuccess && !data && Date.now() >= lastMoment) onMissing(pointer);
  }
  const lookLast = useEffectEvent(lookAgain);
  const isSought = isWanted && !lookup.data;
  useEffect(() => {
    if (!isSought) return;
    const timer = setTimeout(() => void lookLast(), lastMoment - Date.now());
    return () => clearTimeout(timer);
  }, [isSought, lastMoment]);

  return { generationId: lookup.data?.id ?? '', failure, lookAgain };
}
