import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { statusOf } from '../../transport/request-failure.ts';
import { invalidate } from '../cached-views.ts';
import { isSameValue } from '../writes/same-value.ts';
import { webExecutionKeys, webScriptGenerationKeys } from './web-run-keys.ts';
import {
  createWebEnvironment,
  fetchWebExecutionSetup,
  updateWebEnvironment,
  type WebEnvironmentCreateRequest,
  type WebEnvironmentUpdateRequest,
  type WebSetupPlace,
} from './web-setup-api.ts';

/** The environments and scripts with which a test record may be run. */
export function useWebExecutionSetup(projectId: string, place: WebSetupPlace, enabled: boolean) {
  const { recordId, environmentId, beforeVersion } = place;
  return useQuery({
    queryKey: webExecutionKeys.setup(projectId, recordId, environmentId, beforeVersion),
    queryFn: ({ signal }) => fetchWebExecutionSetup(projectId, place, signal),
    enabled: enabled && projectId !== '' && recordId !== '',
    retry: false,
    staleTime: 0,
    // A reading holds up the whole dialog, and users often come back to the window with a password to paste.
    refetchOnWindowFocus: false,
    // The choices stay on screen while those of another environment are read.
    placeholderData: (known) => (known?.recordId === recordId ? known : undefined),
  });
}

/** Whether somebody else has changed an environment since it was read. Its forms show that themselves. */
export const isStaleEnvironment = (error: unknown) => statusOf(error) === 409;

export function useCreateWebEnvironment(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (request: WebEnvironmentCreateRequest) => createWebEnvironment(projectId, request),
    onSuccess: () => invalidate(client, webExecutionKeys.project(projectId)),
    onError: showApiErrorModal,
  });
}

/** An environment that already holds what was typed counts as stored: the answer to an earlier request was lost. */
async function storeEnvironment(
  projectId: string,
  environmentId: string,
  request: WebEnvironmentUpdateRequest,
) {
  try {
    return await updateWebEnvironment(projectId, environmentId, request);
  } catch (error) {
    if (!isStaleEnvironment(error) || request.disabled) throw error;
    const { recordId, config } = request;
    const { environments } = await fetchWebExecutionSetup(projectId, { recordId, environmentId });
    const environment = environments.find(({ id }) => id === environmentId);
    if (!environment || !isSameValue({ ...environment, ...config }, environment)) throw error;
    return { environment, disabled: false };
  }
}

export function useUpdateWebEnvironment(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: ({
      environmentId,
      request,
    }: {
      environmentId: string;
      request: WebEnvironmentUpdateRequest;
    }) => storeEnvironment(projectId, environmentId, request),
    // Scripts are written for one version of an environment.
    onSuccess: () =>
      invalidate(client, webExecutionKeys.project(projectId), webScriptGenerationKeys.project(projectId)),
    onError: (error) => {
      if (!isStaleEnvironment(error)) showApiErrorModal(error);
    },
  });
}
