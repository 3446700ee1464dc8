/*
 * Puts the current drop of a drag into words: a status text for screen readers, and for a test
 * case also the card with its destination. With no drop both texts are undefined and the status is
 * empty.
 */
import { VisuallyHidden } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { GroupedRecords } from '../visible-tree.ts';
import { TestCaseDragOverlay } from './test-case-drag-overlay.tsx';
import type { Drag } from './use-drag-state.ts';

/** Tells, to the eye and to a screen reader, where what is dragged would land. */
export function DragPreview({ drag, records }: { drag: Drag | null; records: GroupedRecords }) {
  const { t } = useTranslation();
  const sectionTitle = (id: string) => records.sections.find((section) => section.id === id)?.title;

  let place: string | undefined;
  let destination: string | undefined;
  if (drag?.kind === 'section') {
    const title = drag.drop && sectionTitle(drag.drop.overKey);
    place = title && t('caseTree.placeOf', { title });
  } else if (drag?.drop) {
    const { sectionId, index } = drag.drop;
    destination = sectionId === null ? t('testcases.noSection') : sectionTitle(sectionId);
    // The index counts from 0, so a drop at index 2 is read out as (3).
    place = destination && `${t('testcases.dropTarget', { section: destination })} (${index + 1})`;
  }
  // The status element stays mounted even without a text, since screen readers announce changes
  // inside a live region that is already there.
  return (
    <>
      <VisuallyHidden role="status">{place}</VisuallyHidden>
      {drag?.kind === 'testCase' && (
        <TestCaseDragOverlay testCase={drag.testCase} destination={destination} />
      )}
    </>
  );
}
