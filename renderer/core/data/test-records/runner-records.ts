import { type QueryClient, type QueryFunctionContext, queryOptions } from '@tanstack/react-query';
import { readPage } from '../../transport/report-to-query.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type {
  MilestoneTestcaseRecord,
  TestRecordFilter,
  TestRecordPage,
} from '../milestones/milestone-records.ts';
import { shareRecords } from '../share-records.ts';

const pageSize = 100;

/** Leaves room among the requests that a page may have under way, so that a status is saved meanwhile. */
const pagesAtOnce = 4;

/** For so long what colleagues do may go unseen; own changes show at once. */
const freshMs = 60_000;

/** Whether all of a runner's records are there, or only the first ones. */
export const isWhole = (records: TestRecordPage | undefined) => records?.pagination.hasNext === false;

/**
 * All records of a runner, as one page that grows while it is read for the first time. A reading that broke off goes on
 * where it was.
 */
export const runnerRecordsQuery = (projectId: string, testRunnerId: string) =>
  queryOptions({
    queryKey: testRecordKeys.ofRunner(testRunnerId, projectId),
    queryFn: (context) => readRunner(context, { projectId, testRunnerId }),
    staleTime: ({ state }) => (isWhole(state.data) ? freshMs : 0),
    structuralSharing: shareRecords,
  });

const nothingRead: TestRecordPage = {
  data: [],
  total: 0,
  pagination: { page: 0, totalPages: 1, hasNext: true },
  statusCounts: { SUCCESS: 0, FAIL: 0, PENDING: 0 },
};

async function readRunner(
  context: QueryFunctionContext,
  runner: { projectId: string; testRunnerId: string },
): Promise<TestRecordPage> {
  const { client, queryKey, signal } = context;
  const known = client.getQueryState<TestRecordPage>(queryKey);
  const isGrowing = !isWhole(known?.data);
  const isRecent = known && !known.isInvalidated && Date.now() - known.dataUpdatedAt < freshMs;
  let records = (isGrowing && isRecent && known.data) || nothingRead;

  while (!isWhole(records)) {
    const { page: last, totalPages } = records.pagination;
    const count = Math.min(pagesAtOnce, Math.max(totalPages - last, 1));
    const next = Array.from({ length: count }, (_, index) => last + index + 1);
    const pages = await readPage(context, () =>
      Promise.all(next.map((page) => readRecords({ ...runner, page, size: pageSize }))),
    );
    signal.throwIfAborted();
    const removed = (records.total ?? 0) - Math.min(...pages.map(({ total = 0 }) => total));
    records = pages.reduce(appendPage, records);
    if (removed > 0) records = goBack(records, last - Math.ceil(removed / pageSize));
    if (isGrowing) client.setQueryData(queryKey, withNewerCopies(client, records));
  }
  return withNewerCopies(client, records);
}

const readRecords = async (filter: TestRecordFilter) =>
  requireData((await apiService.fetchMilestoneTestcaseRecords(filter)).data);

/** A record is listed once, although pages shift when a colleague adds or removes others meanwhile. */
function appendPage(records: TestRecordPage, page: TestRecordPage): TestRecordPage {
  const known = new Set(records.data.map(({ id }) => id));
  return { ...page, data: [...records.data, ...page.data.filter(({ id }) => !known.has(id))] };
}

/** What follows a removed record moves up, also past the end of a page that was read before. */
const goBack = (records: TestRecordPage, page: number): TestRecordPage => ({
  ...records,
  pagination: { ...records.pagination, page: Math.max(page, 0), hasNext: true },
});

/** Records may have been saved since they were asked for. */
function withNewerCopies(client: QueryClient, records: TestRecordPage): TestRecordPage {
  const views = client.getQueriesData<TestRecordPage>({ queryKey: testRecordKeys.all });
  return {
    ...records,
    data: takeNewer(
      records.data,
      views.flatMap(([, view]) => view?.data ?? []),
    ),
  };
}

/** The records, each in its newest copy. */
export function takeNewer(
  records: MilestoneTestcaseRecord[],
  copies: readonly MilestoneTestcaseRecord[],
): MilestoneTestcaseRecord[] {
  const newest = new Map<string, MilestoneTestcaseRecord>();
  for (const copy of copies) {
    const known = newest.get(copy.id);
    if (!known || known.updatedAt < copy.updatedAt) newest.set(copy.id, copy);
  }
  return records.map((record) => {
    const copy = newest.get(record.id);
    return copy && copy.updatedAt > record.updatedAt ? copy : record;
  });
}
