/*
 * Reads the memos of a record page by page and posts new ones. `memoIdempotency` decides which key
 * a memo goes out with, and its result, together with a project id, is the body that
 * `createRecordMemo` expects.
 */
import { useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { Paged } from '../paged.ts';
import { api } from '../service-calls.ts';

export type MilestoneTestcaseMemo = {
  id: string;
  contentHTML: string;
  createdAt: string;
  author: { name: string; profileImageUrl: string | null } | null;
  /** The web run that has written it. */
  webAutomationRun: {
    id: string;
    reviewStatus: 'NOT_REVIEWED' | 'PENDING' | 'APPROVED' | 'REJECTED';
  } | null;
};

/** A memo that may have to be sent again. */
export type PendingMemo = { recordId: string; contentHTML: string; idempotencyKey: string };

type MemoInput = PendingMemo & { projectId: string };

export const fetchRecordMemos = (recordId: string, projectId: string, page = 1, size = 20) =>
  api.get<Paged<MilestoneTestcaseMemo>>('/milestone-testcase-memos', { recordId, projectId, page, size });

export const createRecordMemo = (body: MemoInput) =>
  api.post<MilestoneTestcaseMemo>('/milestone-testcase-memos', body);

/**
 * Page and size are part of the query key, so each page is cached by itself. With an empty record
 * or project id the query stays disabled and sends nothing.
 */
export function useRecordMemos(recordId: string, projectId: string, page = 1, size = 20) {
  return useQuery({
    queryKey: testRecordKeys.memosOf(recordId, projectId, page, size),
    queryFn: async () => requireData((await fetchRecordMemos(recordId, projectId, page, size)).data),
    enabled: Boolean(recordId && projectId),
  });
}

type Attempt = Omit<PendingMemo, 'idempotencyKey'> & {
  pending: PendingMemo | undefined;
  createIdempotencyKey?: () => string;
};

/** The same text for the same record goes out under the same key again, so that it is stored once. */
export function memoIdempotency({
  pending,
  recordId,
  contentHTML,
  createIdempotencyKey = () => crypto.randomUUID(),
}: Attempt): PendingMemo {
  // Without an earlier attempt `pending?.recordId` is undefined and equals no record id, so a new
  // key is made. The HTML is compared character by character: after "<p>Slow</p>", sending
  // "<p>Slow.</p>" counts as another memo, even for the same record.
  const isRepeated = pending?.recordId === recordId && pending.contentHTML === contentHTML;
  return isRepeated ? pending : { recordId, contentHTML, idempotencyKey: createIdempotencyKey() };
}
