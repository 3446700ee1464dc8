/*
 * Holds the text of a memo from typing to sending, and restores text that was kept or has come
 * back. The text lives twice: the ref gives callbacks the newest value, and the state makes the
 * field render. The attempt travels with the text, so both have to be replaced together.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { holdSecondEnter } from '../../core/controls/focus/hold-enter.ts';
import { useCurrentUser } from '../../core/data/current-user.ts';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { useAddMemo } from '../../core/data/test-records/add-memo.ts';
import { findReturningMemo, openMemoField } from '../../core/data/test-records/memo-fields.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import type { SentMemo } from '../../core/data/test-records/sent-memo.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { hasComingPictures, useAwaitedPictures } from '../../core/rich-text/coming-pictures.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';

export type MemoComposerOptions = {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: MilestoneTestcaseRecord | undefined;
  readOnly: boolean;
  onAdded: () => void;
};

type Memo = Pick<SentMemo, 'contentHTML' | 'attempt'>;

/** What the editor makes of no text. */
const emptyDocument = '<p></p>';

/** A memo that is being written for one test case of a runner. Once it is sent the field is free for the next one. */
export function useMemoComposer({ place, record, readOnly, onAdded }: MemoComposerOptions) {
  const name = `memo ${place.testRunnerId} ${place.testCaseId}`;
  const client = useQueryClient();
  const latest = useRef<string>(null);
  const kept: Memo | undefined = useKeptWork(name, (): Memo | undefined =>
    latest.current
      ? { contentHTML: latest.current, attempt: attempt.current }
      : findReturningMemo(client, place),
  );
  // Fills the ref at the first render only: a field emptied later holds '', which isn't nullish,
  // so kept text doesn't return.
  latest.current ??= kept?.contentHTML ?? '';
  /** Belongs to what stands in the field. */
  const attempt = useRef(kept?.attempt ?? {});
  const [content, setContent] = useState(latest.current);
  const { data: user } = useCurrentUser();
  const field = useRef<HTMLDivElement>(null);
  const { isAwaiting, areReady } = useAwaitedPictures(field);
  const { mutate: send, isPending } = useAddMemo(onAdded);
  /** The editor keeps its own text, so another one is shown by mounting a new editor. */
  const [editor, setEditor] = useState<{ key: number; enterAt?: 'end' }>({ key: 0 });

  const isEmpty = content === '';
  useUnsavedWork(!isEmpty);

  function write(html: string): void {
    latest.current = html === emptyDocument ? '' : html;
    setContent(latest.current);
  }

  function show(html: string): void {
    // Has to be asked before the new key replaces the editor, since the focus is lost with the old
    // one.
    const isInUse = field.current?.contains(document.activeElement);
    write(html);
    setEditor(({ key }) => ({ key: key + 1, enterAt: isInUse ? 'end' : undefined }));
  }

  const take = useEffectEvent((memo: Memo) => {
    attempt.current = memo.attempt;
    show(memo.contentHTML);
  });
  const { projectId, testRunnerId, testCaseId } = place;
  // Depends on the single ids, because a place object made anew at each render would reopen the
  // field each time.
  useEffect(
    () =>
      openMemoField({
        place: { projectId, testRunnerId, testCaseId },
        isEmpty: () => !latest.current && !hasComingPictures(),
        take: (memo) => take(memo),
      }),
    [projectId, testRunnerId, testCaseId],
  );

  async function add(): Promise<void> {
    if (readOnly || isEmpty || !user || !(await areReady())) return;
    // Read again after the wait for pictures, during which the text may have changed or the field
    // may have gone.
    const contentHTML = latest.current;
    if (!contentHTML || !field.current) return;
    const memo = { place, recordId: record?.id, testerId: user.id, contentHTML, attempt: attempt.current };
    // The memo above already holds the old attempt; the next text needs one of its own.
    attempt.current = {};
    show('');
    holdSecondEnter(field.current);
    send(memo);
  }

  // Mirrors the checks that add makes before it waits for pictures.
  const canAdd = !readOnly && !isEmpty && user !== undefined;
  return { field, editor, content, write, add, isSending: isAwaiting || isPending, canAdd };
}
