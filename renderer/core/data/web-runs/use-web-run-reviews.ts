import { useInfiniteQuery, useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { invalidate } from '../cached-views.ts';
import { milestoneKeys } from '../milestones/milestone-keys.ts';
import { invalidateRunnerQueries } from '../milestones/test-runners.ts';
import { testResultKeys } from '../test-records/refresh-test-results.ts';
import type { WebRunApplyRequest, WebRunReviewRequest } from './web-review-requests.ts';
import { applyWebRunResult, fetchWebRunReviewPage, submitWebRunReview } from './web-run-api.ts';
import { webRunKeys } from './web-run-keys.ts';

/** A run's review; each further page holds older decisions. */
export function useWebRunReviews(projectId: string, runId: string, enabled: boolean) {
  return useInfiniteQuery({
    queryKey: webRunKeys.review(projectId, runId),
    queryFn: ({ pageParam, signal }) => fetchWebRunReviewPage(projectId, runId, pageParam, signal),
    initialPageParam: undefined as number | undefined,
    getNextPageParam: ({ nextBeforeReviewVersion }) => nextBeforeReviewVersion,
    enabled: enabled && projectId !== '' && runId !== '',
    retry: false,
    staleTime: 0,
  });
}

export type WebRunReviewCommand =
  { kind: 'review'; input: WebRunReviewRequest } | { kind: 'apply'; input: WebRunApplyRequest };

/** Decides on a run's report, or puts its results into the test record, and has all read again that shows either. */
export function useWebRunReviewMutation(projectId: string, runId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async ({ kind, input }: WebRunReviewCommand): Promise<void> => {
      await (kind === 'review'
        ? submitWebRunReview(projectId, runId, input)
        : applyWebRunResult(projectId, runId, input));
    },
    onSuccess: () =>
      Promise.all([
        invalidate(client, webRunKeys.project(projectId), ...testResultKeys, milestoneKeys.details),
        invalidateRunnerQueries(client, projectId),
      ]),
    onError: showApiErrorModal,
  });
}
