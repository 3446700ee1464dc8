import { isCancel } from 'axios';
import { useRef, useState } from 'react';
import { useCurrentUser } from '../../core/data/current-user.ts';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { untested } from '../../core/data/test-records/change-test-record.ts';
import {
  memoIdempotency,
  type PendingMemo,
  useCreateRecordMemo,
} from '../../core/data/test-records/record-memos.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useSaveTestRecord } from '../../core/data/test-records/test-records.ts';
import { logClientError } from '../../core/errors/log/log-client-error.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { awaitPictures } from '../../core/rich-text/coming-pictures.ts';
import { keepFailedWork, useKeptWork } from '../../core/session/kept-work.ts';

export type MemoComposerOptions = {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: MilestoneTestcaseRecord | undefined;
  readOnly: boolean;
  onAdded: () => void;
};

/** What the editor makes of no text. */
const emptyDocument = '<p></p>';

/** A memo that is being written for one test case of a runner, and its way to the service. */
export function useMemoComposer({ place, record, readOnly, onAdded }: MemoComposerOptions) {
  const { projectId, testRunnerId, testCaseId } = place;
  const name = `memo ${testRunnerId} ${testCaseId}`;
  const latest = useRef<string>(null);
  const kept = useKeptWork(name, () => latest.current || undefined);
  latest.current ??= kept ?? '';
  const [content, setContent] = useState(kept ?? '');
  const [isSending, setIsSending] = useState(false);
  const { data: user } = useCurrentUser();
  const { mutateAsync: saveRecord } = useSaveTestRecord({ errorFeedback: 'notification' });
  const { mutateAsync: createMemo } = useCreateRecordMemo();
  const pending = useRef<PendingMemo>(undefined);
  const field = useRef<HTMLDivElement>(null);
  /** The editor keeps its own text, so it is emptied by mounting a new one. */
  const [editor, setEditor] = useState<{ key: number; enterAt?: 'end' }>({ key: 0 });

  const isEmpty = content === '';
  // A memo that is being sent needs no question before leaving, as it comes back if it fails.
  useUnsavedWork(!isEmpty && !isSending);

  function write(html: string): void {
    latest.current = html === emptyDocument ? '' : html;
    setContent(latest.current);
  }

  function empty(): void {
    const isInUse = field.current?.contains(document.activeElement);
    write('');
    setEditor(({ key }) => ({ key: key + 1, enterAt: isInUse ? 'end' : undefined }));
  }

  async function add(): Promise<void> {
    if (readOnly || isEmpty || isSending || !user) return;
    setIsSending(true);
    const areThere = await awaitPictures(field.current);
    const contentHTML = latest.current;
    if (!areThere || !contentHTML || !field.current) {
      setIsSending(false);
      return;
    }
    try {
      const { id: recordId } =
        record ?? (await saveRecord({ place, seen: untested, change: { testerId: user.id } }));
      pending.current = memoIdempotency({ pending: pending.current, recordId, contentHTML });
      await createMemo({ projectId, ...pending.current });
      pending.current = undefined;
      await awaitPictures(field.current);
      // What was written meanwhile stays for the next memo.
      if (latest.current === contentHTML) empty();
      onAdded();
    } catch (error) {
      logClientError('client.test_record.memo_create.failed', error);
      if (!field.current && !isCancel(error)) keepFailedWork(name, contentHTML);
    } finally {
      setIsSending(false);
    }
  }

  const canAdd = !readOnly && !isEmpty && user !== undefined;
  return { field, editor, content, write, add, isSending, canAdd };
}
