import type { QueryClient } from '@tanstack/react-query';
import { cancelReads, editView, editViews, invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { MilestoneTestcaseRecord, TestRecordPage } from '../milestones/milestone-records.ts';
import { type RecordPlace, showStoredRecord } from './record-place.ts';
import { isWhole } from './runner-records.ts';

type Exchange = { removedIds: ReadonlySet<string>; added: readonly MilestoneTestcaseRecord[] };

/** Shows which records a runner has lost and got. A reading that is under way begins anew, as it knows of neither. */
export async function showExchange(
  client: QueryClient,
  { projectId, testRunnerId }: Omit<RecordPlace, 'testCaseId'>,
  { removedIds, added }: Exchange,
): Promise<void> {
  const whole = testRecordKeys.ofRunner(testRunnerId, projectId);
  const isBeingRead = client.isFetching({ queryKey: whole }) > 0;
  await cancelReads(client, whole);
  editViews<TestRecordPage>(client, testRecordKeys.all, (page) => {
    const data = page.data.filter(({ id }) => !removedIds.has(id));
    return data.length === page.data.length ? page : { ...page, data };
  });
  editView<TestRecordPage>(client, whole, (page) =>
    isWhole(page) ? { ...page, data: [...page.data, ...added] } : page,
  );
  for (const record of added) showStoredRecord(client, record);
  if (isBeingRead) void invalidate(client, whole);
}
