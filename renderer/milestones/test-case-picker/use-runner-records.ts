import { useQueries } from '@tanstack/react-query';
import { useMemo } from 'react';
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
  });
  const queries = [first, ...others];
  const pages = queries.map(({ data }) => data);
  const records = useMemo(
    () => (pages.every((page) => page !== undefined) ? pages.flatMap((page) => page.data) : undefined),
    // biome-ignore lint/correctness/useExhaustiveDependencies: the pages keep their identity, not their list.
    pages,
  );
  return { queries, records };
}
