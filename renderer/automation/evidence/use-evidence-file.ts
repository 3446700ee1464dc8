/*
 * Fetches an evidence file, checks it against the item that was clicked and the newest list, then
 * keeps it as a picture or hands it to the downloads. A failed check or request ends up in
 * `problem` instead. The picture is also dropped later, once its item leaves the list or is no
 * longer available.
 */
import { useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { type EvidenceItem, isEvidenceAvailable } from '../../core/data/mobile-runs/evidence-records.ts';
import type { useAttemptEvidence } from '../../core/data/mobile-runs/use-attempt-evidence.ts';
import { checkEvidenceFile, type EvidenceUse } from './check-evidence-file.ts';
import { evidenceFileName } from './evidence-kinds.ts';
import { saveFile } from './save-file.ts';

type Problem = { messageKey: MessageKey } | { error: unknown };
type Picture = { item: EvidenceItem; file: Blob };

/** Fetches one file at a time, and shows or saves it only when it is what the service lists. */
export function useEvidenceFile(
  content: ReturnType<typeof useAttemptEvidence>['content'],
  items: EvidenceItem[],
  /** False once the service refuses to list the files. */
  isAllowed: boolean,
) {
  const [picture, setPicture] = useState<Picture | null>(null);
  const [problem, setProblem] = useState<Problem>();
  const fetching = useRef<AbortController>(null);
  // The cleanup runs on unmount and when the permission goes, and reads the ref only then, so it
  // aborts whichever request is under way at that time.
  useEffect(() => (isAllowed ? () => fetching.current?.abort() : undefined), [isAllowed]);
  // The list may have been read again while a file was on its way.
  const latest = useRef(items);
  useEffect(() => {
    latest.current = items;
  });

  const isKept = ({ item }: Picture) => {
    const listed = items.find(({ id }) => id === item.id);
    return isAllowed && listed && isEvidenceAvailable(listed) && isEvidenceAvailable(item);
  };
  // Setting state while rendering makes React render again before it shows anything, so a
  // withdrawn picture is not painted once more.
  if (picture && !isKept(picture)) setPicture(null);

  async function open(item: EvidenceItem, use: EvidenceUse): Promise<void> {
    // The ref changes at once, unlike state, so a second click before the next render can't start
    // another request.
    if (fetching.current || !isEvidenceAvailable(item)) return;
    const controller = new AbortController();
    fetching.current = controller;
    const { signal } = controller;
    setProblem(undefined);
    try {
      const file = await content.mutateAsync({ id: item.id, signal });
      if (signal.aborted) return;
      const listed = latest.current.find(({ id }) => id === item.id);
      const messageKey = checkEvidenceFile({ clicked: item, listed, file, use });
      if (messageKey) setProblem({ messageKey });
      else if (use === 'preview') setPicture({ item, file });
      else saveFile(file, evidenceFileName(item));
    } catch (error) {
      if (!signal.aborted) setProblem({ error });
    } finally {
      // Also cleared after an abort or an error; otherwise `open` would return early from then on.
      fetching.current = null;
    }
  }

  return {
    open,
    isFetching: content.isPending,
    picture,
    problem,
    closePicture: () => setPicture(null),
    refusePicture: () => {
      setPicture(null);
      setProblem({ messageKey: 'mobileEvidence.invalidFile' });
    },
  };
}
