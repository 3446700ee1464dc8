import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { statusOf } from '../../transport/request-failure.ts';
import { invalidate } from '../cached-views.ts';
import {
  cancelWebScriptGeneration,
  createWebScriptGeneration,
  fetchWebGenerationSetup,
  fetchWebScriptGeneration,
} from './web-generation-api.ts';
import { webScriptGenerationKeys } from './web-run-keys.ts';
import type { WebScriptGenerationRequest } from './web-script-generation.ts';

export function useWebGenerationSetup(
  projectId: string,
  testCaseId: string,
  environmentId: string,
  enabled: boolean,
) {
  return useQuery({
    queryKey: webScriptGenerationKeys.setup(projectId, testCaseId, environmentId),
    queryFn: ({ signal }) => fetchWebGenerationSetup(projectId, testCaseId, environmentId, signal),
    enabled: enabled && projectId !== '' && testCaseId !== '' && environmentId !== '',
    staleTime: 0,
  });
}

/** Follows a generation until it has ended. */
export function useWebScriptGeneration(
  projectId: string,
  generationId: string,
  enabled: boolean,
  scopeKey = '',
) {
  return useQuery({
    queryKey: webScriptGenerationKeys.detail(projectId, generationId, scopeKey),
    queryFn: ({ signal }) => fetchWebScriptGeneration(projectId, generationId, signal),
    enabled: enabled && projectId !== '' && generationId !== '',
    retry: false,
    gcTime: 0,
    refetchInterval: ({ state }) => (state.data?.status === 'GENERATING' ? 1000 : false),
  });
}

const refusals = [400, 409, 413, 429, 503];
/** With this status the page itself refuses what it can't send while it is offline. */
const neverSent = 0;

/** Whether it is certain that no generation came of the request. */
export const isGenerationRefused = (error: unknown) =>
  [...refusals, neverSent].includes(statusOf(error) ?? Number.NaN);

export function useCreateWebScriptGeneration(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: [...webScriptGenerationKeys.project(projectId), 'create'],
    mutationFn: ({ input, signal }: { input: WebScriptGenerationRequest; signal: AbortSignal }) =>
      createWebScriptGeneration(projectId, input, signal),
    gcTime: 0,
    // After any other failure the model may be writing.
    onError: (error) => (isGenerationRefused(error) ? notifyApiError(error) : undefined),
    // Also after a refusal: the test case may have changed since it was read.
    onSettled: () => invalidate(client, webScriptGenerationKeys.project(projectId)),
  });
}

export function useCancelWebScriptGeneration(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: [...webScriptGenerationKeys.project(projectId), 'cancel'],
    mutationFn: (generationId: string) => cancelWebScriptGeneration(projectId, generationId),
    onError: notifyApiError,
    onSuccess: () => invalidate(client, webScriptGenerationKeys.project(projectId)),
  });
}
