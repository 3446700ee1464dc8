import { useEffect } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { keepFailedWrite } from '../../../core/errors/failed-writes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { dropHalfTyped, findHalfTyped, halfTypedFields } from '../../../core/session/half-typed.ts';
import { addRowKey } from '../tree-rows.ts';
import { titlesRoom } from './titled-project.ts';

/** Shows half-typed titles elsewhere whose row is gone, as somebody else has deleted the record. */
export function useLostTitles(
  projectId: string,
  sections: readonly TestCaseSection[] | undefined,
  testCases: readonly TestCase[] | undefined,
): void {
  const { t } = useTranslation();
  useEffect(() => {
    const room = titlesRoom(projectId);
    const fields = halfTypedFields(room);
    if (!sections || !testCases || fields.length === 0) return;
    const places = new Set([addRowKey(null), ...sections.map(({ id }) => addRowKey(id))]);
    for (const { id } of [...sections, ...testCases]) places.add(id);
    for (const field of fields) {
      const work = findHalfTyped(room, field);
      if (!work || places.has(field)) continue;
      dropHalfTyped(room, field);
      keepFailedWrite({ what: work.text, reason: t('caseTree.titleLost') });
    }
  }, [projectId, sections, testCases, t]);
}
