import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { useAbortOnUnmount } from '../ai-cases/use-abort-on-unmount.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { PROOF_QUERY_OPTIONS } from './use-version-validation.ts';
import type { InheritanceRequest } from './validation-records.ts';
import { getInheritanceProof, selectInheritance } from './validation-requests.ts';

type Options = {
  projectId: string;
  versionId: string;
  /** The review that may serve this version too. */
  sourceReviewId: string;
};

/**
 * Lets a version be chosen for repeated runs without a review of its own, by the review of another that runs the
 * same.
 */
export function useValidationInheritance({ projectId, versionId, sourceReviewId }: Options) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const withSignal = useAbortOnUnmount();
  const root = automationQueryKeys.root(scope, projectId);
  const refresh = () => void invalidate(client, root);
  return {
    proof: useQuery({
      ...PROOF_QUERY_OPTIONS,
      queryKey: [...root, 'validation-inheritance', versionId, sourceReviewId],
      queryFn: ({ signal }) =>
        getInheritanceProof({ projectId, scenarioVersionId: versionId, sourceReviewId }, signal),
    }),
    select: useMutation({
      mutationFn: (request: InheritanceRequest) => withSignal((signal) => selectInheritance(request, signal)),
      gcTime: 0,
      // Not awaited: the form has to get the answer before the new choice closes it.
      onSettled: refresh,
    }),
    /** Reads again all that a proof has to match. */
    refresh,
  };
}
