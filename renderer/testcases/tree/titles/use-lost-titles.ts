import { useEffect, useState } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { keepFailedWrite } from '../../../core/errors/failed-writes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { dropHalfTyped, findHalfTyped, halfTypedFields } from '../../../core/session/half-typed.ts';
import { addRowKey } from '../tree-rows.ts';
import { titlesRoom } from './titled-project.ts';

/**
 * Shows half-typed titles in a notice once their row is gone, as somebody else has deleted the record, or once the user
 * may not write any more.
 */
export function useLostTitles(
  projectId: string,
  sections: readonly TestCaseSection[] | undefined,
  testCases: readonly TestCase[] | undefined,
  canWrite: boolean,
): void {
  const { t } = useTranslation();
  // At first it may just not be known yet.
  const [couldWrite, setCouldWrite] = useState(canWrite);
  if (canWrite && !couldWrite) setCouldWrite(true);
  const isRightOver = couldWrite && !canWrite;
  useEffect(() => {
    const room = titlesRoom(projectId);
    const fields = halfTypedFields(room);
    if (!sections || !testCases || fields.length === 0) return;
    const places = new Set([addRowKey(null), ...sections.map(({ id }) => addRowKey(id))]);
    for (const { id } of [...sections, ...testCases]) places.add(id);
    for (const field of fields) {
      const work = findHalfTyped(room, field);
      if (!work || (places.has(field) && !isRightOver)) continue;
      dropHalfTyped(room, field);
      keepFailedWrite({
        what: work.text,
        reason: t(isRightOver ? 'desktopWorkspace.readOnly' : 'caseTree.titleLost'),
      });
    }
  }, [projectId, sections, testCases, isRightOver, t]);
}
