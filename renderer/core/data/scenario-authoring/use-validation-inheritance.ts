import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { invalidate } from '../cached-views.ts';
import type { DesktopScope } from '../desktop-scope.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { PROOF_QUERY_OPTIONS } from './use-version-validation.ts';
import type { InheritanceRequest } from './validation-records.ts';
import { getInheritanceProof, selectInheritance } from './validation-requests.ts';

type Options = {
  projectId: string;
  versionId: string;
  /** The review that may serve this version too; empty for none. */
  sourceReviewId: string;
  /** Counts what was asked for; each number reads a new proof, and 0 none. */
  requestId: number;
  enabled: boolean;
};

/** Lets a version be repeated by the review of another that runs the same. */
export function useValidationInheritance(
  scope: DesktopScope,
  { projectId, versionId, sourceReviewId, requestId, enabled }: Options,
) {
  const client = useQueryClient();
  const root = automationQueryKeys.root(scope, projectId);
  return {
    proof: useQuery({
      ...PROOF_QUERY_OPTIONS,
      queryKey: [...root, 'validation-inheritance', versionId, sourceReviewId, requestId],
      queryFn: ({ signal }) =>
        getInheritanceProof({ projectId, scenarioVersionId: versionId, sourceReviewId }, signal),
      enabled: enabled && sourceReviewId !== '' && requestId > 0,
    }),
    select: useMutation({
      mutationFn: ({ request, signal }: { request: InheritanceRequest; signal: AbortSignal }) =>
        selectInheritance(request, signal),
      gcTime: 0,
    }),
    refresh: () => invalidate(client, root),
  };
}
