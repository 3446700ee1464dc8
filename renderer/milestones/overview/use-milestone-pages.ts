import { useMemo } from 'react';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useInfiniteMilestones } from '../../core/data/milestones/milestones.ts';

/** The milestones read so far, with the way to more of them. */
export function useMilestonePages(projectId: string, openOnly: boolean) {
  const query = useInfiniteMilestones(projectId, openOnly);
  const { data, isFetching, isFetchNextPageError, fetchNextPage, refetch } = query;
  // The first failure shows while further attempts follow by themselves.
  const error = query.error ?? query.failureReason;
  const milestones = useMemo(() => withoutRepeats(data?.pages.flatMap((page) => page.data) ?? []), [data]);
  return {
    milestones,
    error,
    isFetching,
    isLoading: query.isPending,
    hasNothing: !data && error !== null,
    isLoadingMore: query.isFetchingNextPage,
    canLoadMore: query.hasNextPage && !isFetching && !error,
    loadMore: fetchNextPage,
    retry: () => void (isFetchNextPageError ? fetchNextPage() : refetch()),
  };
}

/** The list may shift while its pages are read: a milestone keeps its first place, with what was read last. */
const withoutRepeats = (milestones: Milestone[]) => [
  ...new Map(milestones.map((milestone) => [milestone.id, milestone])).values(),
];
