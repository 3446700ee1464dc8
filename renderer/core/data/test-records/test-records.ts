import { type QueryClient, queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { isAxiosError } from 'axios';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { changeRecord, editView, editViews, invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type {
  MilestoneTestcaseRecord,
  TestRecordFilter,
  TestRecordInput,
  TestRecordPage,
} from '../milestones/milestone-records.ts';
import { api } from '../service-calls.ts';
import { learnVersion, updateRecord } from '../writes/record-writes.ts';
import { isRecordStatusAutoAggregated } from './record-status.ts';

export const deleteMilestoneRecord = (recordId: string, projectId: string) =>
  api.delete(`/milestone-testcase-records/${recordId}`, { projectId });

/** Reads one page of records. */
export const recordPageQuery = (filter: TestRecordFilter) =>
  queryOptions({
    queryKey: testRecordKeys.list(filter),
    queryFn: async () => requireData((await apiService.fetchMilestoneTestcaseRecords(filter)).data),
  });

export function useMilestoneRecords(filter: TestRecordFilter) {
  const { testRunnerId, testPlanId, milestoneId, testCaseId } = filter;
  return useQuery({
    ...recordPageQuery(filter),
    enabled: Boolean(testRunnerId || testPlanId || milestoneId || testCaseId),
  });
}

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

/** A record that is still to be made has no id to tell its writes by. */
export const recordWrites = ({ testRunnerId, testCaseId }: RecordPlace) => ({
  group: testRunnerId,
  recordId: `${testRunnerId} ${testCaseId}`,
});

/** The record of a place as it was read last. */
export function findRecord(client: QueryClient, place: RecordPlace): MilestoneTestcaseRecord | undefined {
  const pages = client.getQueriesData<TestRecordPage>({ queryKey: testRecordKeys.lists });
  return pages
    .flatMap(([, page]) => page?.data ?? [])
    .find(
      ({ testRunnerId, testCaseId }) =>
        testRunnerId === place.testRunnerId && testCaseId === place.testCaseId,
    );
}

/** Shows a record as it is stored now, wherever it is listed. */
function showStoredRecord(client: QueryClient, record: MilestoneTestcaseRecord): void {
  editViews<TestRecordPage>(client, testRecordKeys.lists, (page) => {
    const data = changeRecord(page.data, record.id, (shown) => ({ ...shown, ...record }));
    return data === page.data ? page : { ...page, data };
  });
  editView<TestRecordPage>(client, testRecordKeys.list(recordLookup(record)), (page) =>
    page.data.length > 0 ? page : { ...page, data: [record], total: 1 },
  );
}

/** Shows what a write has made of a record that its answer doesn't hold. */
export async function readChangedRecord(
  client: QueryClient,
  place: RecordPlace,
): Promise<MilestoneTestcaseRecord | undefined> {
  const { recordId: id } = recordWrites(place);
  const seen = findRecord(client, place);
  const page = requireData((await apiService.fetchMilestoneTestcaseRecords(recordLookup(place))).data);
  const [record] = page.data;
  if (!record) return undefined;
  await learnVersion(client, seen && [{ id, updatedAt: seen.updatedAt }], id, async () => ({ data: record }));
  showStoredRecord(client, record);
  return record;
}

type SaveOptions = {
  /** How failures are told; a dialog unless named. */
  errorFeedback?: 'notification';
  /** Called in place of that when a status follows from the steps and can be changed only with a comment. */
  onStepDerivedConflict?: () => void;
};

/** Creates the record of a test case in a runner, or changes it. A status that isn't named stays as it is. */
export function useSaveTestRecord({ errorFeedback, onStepDerivedConflict }: SaveOptions = {}) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (input: TestRecordInput) => {
      const { group, recordId } = recordWrites(input);
      return updateRecord(client, { group, recordId }, recordId, input, async (body) => {
        // Steps that were judged just before may have changed it.
        const status = body.status ?? findRecord(client, input)?.status ?? 'PENDING';
        return requireData((await apiService.createMilestoneTestcaseRecord({ ...body, status })).data);
      });
    },
    onSuccess: (record) => {
      showStoredRecord(client, record);
      // A slow reading must not hold back the form that has just been saved.
      void invalidate(client, testRecordKeys.all, testRecordKeys.memos);
    },
    onError: (error) => {
      if (onStepDerivedConflict && isRecordStatusAutoAggregated(error)) return onStepDerivedConflict();
      // Somebody else has changed the record, which the next attempt has to start from.
      if (isAxiosError(error) && error.response?.status === 409) void invalidate(client, testRecordKeys.all);
      if (errorFeedback === 'notification') notifyApiError(error);
      else showApiErrorModal(error);
    },
  });
}
