import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { isWhole, runnerRecordsQuery, takeNewer } from '../../core/data/test-records/runner-records.ts';

type Wanted = {
  projectId: string;
  runnerId: string;
  /** The page in sight, which is read anew more often than the others. */
  records: readonly MilestoneTestcaseRecord[];
  totalPages: number;
  isSearching: boolean;
};

/** What a search looks at: every record of the runner, however many pages they fill. Without one it is the page. */
export function useSearchedRecords({ projectId, runnerId, records, totalPages, isSearching }: Wanted) {
  const isWanted = isSearching && totalPages > 1;
  const query = useQuery({ ...runnerRecordsQuery(projectId, runnerId), enabled: isWanted });
  const all = isWanted ? query.data : undefined;
  return {
    records: useMemo(() => (all ? takeNewer(all.data, records) : records), [all, records]),
    isComplete: !isWanted || isWhole(all),
    query,
  };
}
