import { useRef, useState } from 'react';
import { holdSecondEnter } from '../../core/controls/focus/hold-enter.ts';
import { useCurrentUser } from '../../core/data/current-user.ts';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { type SentMemo, useAddMemo } from '../../core/data/test-records/add-memo.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useAwaitedPictures } from '../../core/rich-text/coming-pictures.ts';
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

/** A memo that is being written for one test case of a runner. Once it is sent the field is free for the next one. */
export function useMemoComposer({ place, record, readOnly, onAdded }: MemoComposerOptions) {
  const name = `memo ${place.testRunnerId} ${place.testCaseId}`;
  const latest = useRef<string>(null);
  const kept = useKeptWork(name, () => latest.current || undefined);
  latest.current ??= kept ?? '';
  const [content, setContent] = useState(kept ?? '');
  const { data: user } = useCurrentUser();
  const field = useRef<HTMLDivElement>(null);
  const { isAwaiting, areReady } = useAwaitedPictures(field);
  const refused = useRef<SentMemo['attempt']>(undefined);
  const { mutate: send, isPending } = useAddMemo({ onAdded, giveBack });
  /** The editor keeps its own text, so another one is shown by mounting a new editor. */
  const [editor, setEditor] = useState<{ key: number; enterAt?: 'end' }>({ key: 0 });

  const isEmpty = content === '';
  useUnsavedWork(!isEmpty);

  function write(html: string): void {
    latest.current = html === emptyDocument ? '' : html;
    setContent(latest.current);
  }

  function show(html: string): void {
    const isInUse = field.current?.contains(document.activeElement);
    write(html);
    setEditor(({ key }) => ({ key: key + 1, enterAt: isInUse ? 'end' : undefined }));
  }

  function giveBack({ contentHTML, attempt }: SentMemo): boolean {
    if (latest.current) return false;
    refused.current = attempt;
    show(contentHTML);
    if (!field.current) keepFailedWork(name, contentHTML);
    return true;
  }

  async function add(): Promise<void> {
    if (readOnly || isEmpty || !user || !(await areReady())) return;
    const contentHTML = latest.current;
    if (!contentHTML || !field.current) return;
    const attempt = refused.current ?? {};
    refused.current = undefined;
    show('');
    holdSecondEnter(field.current);
    send({ place, recordId: record?.id, testerId: user.id, contentHTML, attempt });
  }

  const canAdd = !readOnly && !isEmpty && user !== undefined;
  return { field, editor, content, write, add, isSending: isAwaiting || isPending, canAdd };
}
