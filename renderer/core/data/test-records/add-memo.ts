import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { logClientError } from '../../errors/log/log-client-error.ts';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { htmlToTextLines } from '../html-to-text-lines.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import { takeTurn } from '../writes/turns.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeTestRecord, untested } from './change-test-record.ts';
import { createRecordMemo, memoIdempotency, type PendingMemo } from './record-memos.ts';
import { type RecordPlace, recordWrites, showStoredRecord } from './record-place.ts';

/** A written memo on its way to the service. */
export type SentMemo = {
  place: RecordPlace;
  /** None before anybody has recorded anything: the memo then makes the record. */
  recordId: string | undefined;
  testerId: string;
  contentHTML: string;
  /** What was sent last, which may have been stored although no answer came. */
  attempt: { sent?: PendingMemo };
};

async function makeRecord(client: QueryClient, { place, testerId }: SentMemo): Promise<string> {
  const record = await changeTestRecord(client, { place, seen: untested, change: { testerId } });
  showStoredRecord(client, record);
  void invalidate(client, testRecordKeys.lists);
  return record.id;
}

type Options = {
  onAdded: () => void;
  /** Puts a refused memo back to where it was written, unless the next one stands there. */
  giveBack: (memo: SentMemo) => boolean;
};

/** Adds memos to the records of a runner in the order in which they were written. */
export function useAddMemo({ onAdded, giveBack }: Options) {
  const client = useQueryClient();
  return useKeptWrite({
    mutationFn: (memo: SentMemo) => {
      const { group, recordId: thread } = recordWrites(memo.place);
      return takeTurn(client, { group: `memos ${group}`, recordId: thread }, async () => {
        const recordId = memo.recordId ?? (await makeRecord(client, memo));
        const { place, contentHTML, attempt } = memo;
        attempt.sent = memoIdempotency({ pending: attempt.sent, recordId, contentHTML });
        const reply = await createRecordMemo({ projectId: place.projectId, ...attempt.sent });
        return requireData(reply.data);
      });
    },
    what: ({ contentHTML }) => htmlToTextLines(contentHTML).join('\n'),
    holdsText: true,
    giveBack,
    onSuccess: () => {
      void invalidate(client, testRecordKeys.memos);
      onAdded();
    },
    onError: (error) => logClientError('client.test_record.memo_create.failed', error),
  });
}
