import { type UseQueryResult, useQueries } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { TestRecordPage } from '../../core/data/milestones/milestone-records.ts';
import { recordPageQuery, useMilestoneRecords } from '../../core/data/test-records/test-records.ts';

const pageSize = 100;

/** All records of a runner, read page by page; none before every page has arrived. */
export function useRunnerRecords(projectId: string, testRunnerId: string) {
  const filterOf = (page: number) => ({ projectId, testRunnerId, page, size: pageSize });
  const first = useMilestoneRecords(filterOf(1));
  const { totalPages = 1 } = first.data?.pagination ?? {};
  const others = useQueries({
    queries: Array.from({ length: Math.max(0, totalPages - 1) }, (_, index) =>
      recordPageQuery(filterOf(index + 2)),
    ),
    combine,
  });
  const records = useMemo(() => {
    const pages = [first.data, ...others.pages];
    return pages.every((page) => page !== undefined) ? pages.flatMap((page) => page.data) : undefined;
  }, [first.data, others.pages]);
  return { queries: [first, ...others.queries], records };
}

/** Outside the hook, so that the list of pages stays the same object until a page changes. */
const combine = (queries: UseQueryResult<TestRecordPage>[]) => ({
  queries,
  pages: queries.map(({ data }) => data),
});
