import type { QueryClient } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { htmlToTextLines } from '../html-to-text-lines.ts';
import type { MilestoneTestcaseRecord } from '../milestones/milestone-records.ts';
import { hasLeft } from '../projects/project-members.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { fetchRecordMemos } from './record-memos.ts';
import { findRecord, type RecordPlace, readKnownRecord, recordWrites } from './record-place.ts';

type RecordFields = Pick<MilestoneTestcaseRecord, 'status' | 'testerId'> & {
  /** Becomes a memo of the record. */
  comment?: string;
};

/** A record without a version is one that nobody has made yet. */
type SeenRecord = RecordFields & Partial<Pick<MilestoneTestcaseRecord, 'updatedAt'>>;

export type TestRecordChange = SeenChange<SeenRecord, RecordFields> & { place: RecordPlace };

/** What shows of a test case as long as nobody has recorded anything. */
export const untested: SeenRecord = { status: 'PENDING', testerId: null };

/** Changes the record of a test case in a runner, or creates it. One that somebody has removed isn't made again. */
export function changeTestRecord(
  client: QueryClient,
  { place, seen, change }: TestRecordChange,
): Promise<MilestoneTestcaseRecord> {
  const { projectId, testRunnerId, testCaseId } = place;

  async function read(): Promise<MilestoneTestcaseRecord & RecordFields> {
    const record = await readKnownRecord(client, place);
    const isNoted = change.comment && (await holdsMemo(record, change.comment, seen.updatedAt));
    return isNoted ? { ...record, comment: change.comment } : record;
  }

  return changeSeenRecord(client, {
    ...recordWrites(place),
    seen,
    version: seen.updatedAt,
    change,
    read,
    fieldsOf: ({ status, testerId, comment }) => ({ status, testerId, comment }),
    versionOf: ({ updatedAt }) => updatedAt,
    send: async (fields, expectedUpdatedAt) => {
      // Steps that were judged just before may have changed it.
      const { status, testerId } = findRecord(client, place) ?? seen;
      const known = { projectId, testRunnerId, testCaseId, status };
      const body = {
        ...known,
        ...(!hasLeft(client, projectId, testerId) && { testerId }),
        ...fields,
        ...(expectedUpdatedAt && { expectedUpdatedAt }),
      };
      return requireData((await apiService.createMilestoneTestcaseRecord(body)).data);
    },
  });
}

/** Whether a comment has been stored since then: only the reply was lost, and it must not appear twice. */
async function holdsMemo(record: MilestoneTestcaseRecord, comment: string, since = ''): Promise<boolean> {
  const { data } = requireData((await fetchRecordMemos(record.id, record.projectId)).data);
  const read = (text: string) => htmlToTextLines(text).join(' ');
  // Read twice, as a sign of the comment may be stored as it was typed or as a reference.
  const wordsOf = (text: string) => read(read(text));
  return data.some(
    ({ contentHTML, createdAt }) => createdAt > since && wordsOf(contentHTML) === wordsOf(comment),
  );
}
