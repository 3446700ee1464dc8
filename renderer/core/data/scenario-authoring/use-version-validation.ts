import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { hasActiveRun } from './scenario-run-history.ts';
import { getValidationProof, getValidationState, submitValidation } from './validation-requests.ts';

/** The user reads and confirms a proof, so it only changes when they ask for another. */
export const PROOF_QUERY_OPTIONS = {
  retry: false,
  staleTime: 'static',
  gcTime: 0,
  refetchOnWindowFocus: false,
} as const;

type Options = {
  projectId: string;
  versionId: string;
  /** The attempt under review; empty for none. */
  attemptId: string;
  enabled: boolean;
};

/** Which version of a scenario is repeated, and the review that chooses it. */
export function useVersionValidation({ projectId, versionId, attemptId, enabled }: Options) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const root = automationQueryKeys.root(scope, projectId);
  return {
    state: useQuery({
      ...DESKTOP_QUERY_DEFAULTS,
      queryKey: [...root, 'version-validation', versionId],
      queryFn: ({ signal }) => getValidationState(projectId, versionId, signal),
      enabled,
      refetchInterval: ({ state }) => (hasActiveRun(state.data?.history) ? 2000 : false),
    }),
    proof: useQuery({
      ...PROOF_QUERY_OPTIONS,
      queryKey: ['scenario-validation-proof', scope.serverUrl, scope.userId, projectId, versionId, attemptId],
      queryFn: ({ signal }) => getValidationProof(projectId, versionId, attemptId, signal),
      enabled: enabled && attemptId !== '',
    }),
    select: useMutation({ mutationFn: submitValidation, onSuccess: () => invalidate(client, root) }),
  };
}

export type VersionValidation = ReturnType<typeof useVersionValidation>;
