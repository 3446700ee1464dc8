import type { QueryClient } from '@tanstack/react-query';
import { RequestFailure } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { changeRecord, editView, editViews } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { MilestoneTestcaseRecord, TestRecordPage } from '../milestones/milestone-records.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from '../writes/own-versions.ts';

/** A test case in a runner. The runner has one record of it at most. */
export type RecordPlace = Pick<MilestoneTestcaseRecord, 'projectId' | 'testRunnerId' | 'testCaseId'>;

/** Finds the one record of a place. */
export const recordLookup = ({ projectId, testRunnerId, testCaseId }: RecordPlace) => ({
  projectId,
  testRunnerId,
  testCaseId,
  page: 1,
  size: 1,
});

/** Identifies the writes of a record by its place, as a new record has no id yet. */
export const recordWrites = ({ testRunnerId, testCaseId }: RecordPlace) => ({
  group: testRunnerId,
  recordId: `${testRunnerId} ${testCaseId}`,
});

/** What is known of a place's record. Pages that nobody looks at may hold older copies of it. */
export function findRecord(client: QueryClient, place: RecordPlace): MilestoneTestcaseRecord | undefined {
  const pages = client.getQueriesData<TestRecordPage>({ queryKey: testRecordKeys.all });
  const [newest] = pages
    .flatMap(([, page]) => page?.data ?? [])
    .filter(
      ({ testRunnerId, testCaseId }) =>
        testRunnerId === place.testRunnerId && testCaseId === place.testCaseId,
    )
    .toSorted((one, other) => (one.updatedAt < other.updatedAt ? 1 : -1));
  return newest;
}

/** Shows a record as it is stored now, wherever it is listed. */
export function showStoredRecord(client: QueryClient, record: MilestoneTestcaseRecord): void {
  editViews<TestRecordPage>(client, testRecordKeys.all, (page) => {
    const data = changeRecord(page.data, record.id, (shown) => ({
      ...shown,
      ...record,
      // The answer to a write may come without it.
      testCase: record.testCase ?? shown.testCase,
    }));
    return data === page.data ? page : { ...page, data };
  });
  editView<TestRecordPage>(client, testRecordKeys.list(recordLookup(record)), (page) =>
    page.data.length > 0 ? page : { ...page, data: [record], total: 1 },
  );
}

/** Reads a place's record and shows it as it is stored now; undefined when there is none. */
export async function readRecord(
  client: QueryClient,
  place: RecordPlace,
): Promise<MilestoneTestcaseRecord | undefined> {
  const page = requireData((await apiService.fetchMilestoneTestcaseRecords(recordLookup(place))).data);
  const [record] = page.data;
  if (record) showStoredRecord(client, record);
  return record;
}

/** The same for a record that was there: one that somebody has removed must not be made again. */
export async function readKnownRecord(
  client: QueryClient,
  place: RecordPlace,
): Promise<MilestoneTestcaseRecord> {
  const record = await readRecord(client, place);
  if (record) return record;
  throw new RequestFailure('The record is gone', {
    status: 404,
    data: { messageKey: 'api.error.testRecord.notFound' },
  });
}

/** Reads it after a write of this page whose answer doesn't hold the record. */
export async function readChangedRecord(
  client: QueryClient,
  place: RecordPlace,
): Promise<MilestoneTestcaseRecord | undefined> {
  const { recordId } = recordWrites(place);
  const seen = findRecord(client, place)?.updatedAt;
  const from = versionAfterOwnWrites(client, recordId, { seen, fields: [], askedAt: ownWriteCount() });
  const record = await readRecord(client, place);
  if (record) noteOwnVersion(client, recordId, record.updatedAt, { from });
  return record;
}
