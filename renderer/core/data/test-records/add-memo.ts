/*
 * Sends memos about a test case in a runner, and creates its record first when a memo comes
 * without a record id. Each memo waits for its turn, gets an idempotency key that is kept on its
 * own `attempt`, and is then posted. A refused memo is offered, `attempt` included, to an empty
 * field of the same test case.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { logClientError } from '../../errors/log/log-client-error.ts';
import { translate } from '../../errors/translate.ts';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { htmlToTextLines } from '../html-to-text-lines.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import { takeTurn } from '../writes/turns.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeTestRecord, untested } from './change-test-record.ts';
import { findEmptyField } from './memo-fields.ts';
import { createRecordMemo, memoIdempotency } from './record-memos.ts';
import { recordWrites, showStoredRecord } from './record-place.ts';
import type { SentMemo } from './sent-memo.ts';

async function makeRecord(client: QueryClient, { place, testerId }: SentMemo): Promise<string> {
  // `untested` has no `updatedAt`, which marks the record as one that nobody has made yet. If the
  // cache knows none either, its status PENDING is sent along with the tester.
  const record = await changeTestRecord(client, { place, seen: untested, change: { testerId } });
  showStoredRecord(client, record);
  void invalidate(client, testRecordKeys.lists);
  return record.id;
}

/** Puts a refused memo back to where it was written, unless the next one stands there. */
function giveBack(memo: SentMemo): boolean {
  // Stays undefined when no field of this test case is open or the open ones hold text; the memo
  // is then left where it is and the result is false.
  const field = findEmptyField(memo.place);
  field?.take(memo);
  return field !== undefined;
}

/** Adds memos to the records of a runner in the order in which they were written. */
export function useAddMemo(onAdded?: () => void) {
  const client = useQueryClient();
  return useKeptWrite({
    mutationFn: (memo: SentMemo) => {
      const { group, recordId: thread } = recordWrites(memo.place);
      // Runner r1 and test case c1 give the group "memos r1" and the id "r1 c1". The prefix keeps
      // this group apart from plain "r1", under which `makeRecord` changes the record during this
      // turn.
      return takeTurn(client, { group: `memos ${group}`, recordId: thread }, async () => {
        const recordId = memo.recordId ?? (await makeRecord(client, memo));
        const { place, contentHTML, attempt } = memo;
        // Stored before the request leaves, so that the key is still known if the reply gets lost.
        attempt.sent = memoIdempotency({ pending: attempt.sent, recordId, contentHTML });
        const reply = await createRecordMemo({ projectId: place.projectId, ...attempt.sent });
        return requireData(reply.data);
      });
    },
    // Pictures alone have no words.
    what: ({ contentHTML }) => htmlToTextLines(contentHTML).join('\n') || translate('milestones.addMemo', ''),
    holdsText: true,
    giveBack,
    onSuccess: () => {
      void invalidate(client, testRecordKeys.memos);
      onAdded?.();
    },
    onError: (error) => logClientError('client.test_record.memo_create.failed', error),
  });
}
