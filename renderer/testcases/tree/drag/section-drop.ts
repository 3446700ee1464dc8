/*
 * Finds the sibling whose place a dragged section would take, and turns that into the neighbours
 * it gets in the new order. The first step works on visible rows and pixels, the second on the
 * order of the records, and overKey links the two.
 */
import { middleOf, type RowLayout } from '../../../core/controls/rows/row-layout.ts';
import type { TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { type ReorderNeighbours, reorderNeighbours } from '../../sections/reorder-neighbours.ts';
import type { TreeRow } from '../tree-rows.ts';
import type { GroupedRecords } from '../visible-tree.ts';

/** The sibling whose place a dragged section would take if it were dropped now. */
export type SectionDrop = { overKey: string; gapAt: number };

/** Only siblings can be passed; held over anything else, a section takes the place of the nearest one. */
export function findSectionDrop(
  rows: readonly TreeRow[],
  layout: RowLayout,
  dragged: TestCaseSection,
  height: number,
): SectionDrop | undefined {
  let nearest: { key: string; index: number; distance: number } | undefined;
  let source = -1;
  for (const [index, row] of rows.entries()) {
    if (row.kind !== 'section' || !areSiblings(row.section, dragged)) continue;
    if (row.key === dragged.id) source = index;
    const distance = Math.abs(middleOf(layout, index) - height);
    // On a tie the upper sibling stays, as only a smaller distance replaces it.
    if (!nearest || distance < nearest.distance) nearest = { key: row.key, index, distance };
  }
  if (!nearest || nearest.key === dragged.id) return undefined;
  // The gap is past the sibling when dragging down and before it when dragging up: from row 0 over
  // row 2 it is 3, from row 2 over row 0 it is 0.
  return { overKey: nearest.key, gapAt: nearest.index > source ? nearest.index + 1 : nearest.index };
}

export function toSectionReorder(
  { childSections }: GroupedRecords,
  dragged: TestCaseSection,
  { overKey }: SectionDrop,
): ReorderNeighbours | undefined {
  const siblings = (childSections.get(dragged.parentSectionId || null) ?? []).map(({ id }) => id);
  const others = siblings.filter((id) => id !== dragged.id);
  // The index comes from the list that still holds the dragged section. With a, b, c and a held
  // over b, it is 1, and inserting a into b, c there gives b, a, c.
  return reorderNeighbours(others.toSpliced(siblings.indexOf(overKey), 0, dragged.id), dragged.id);
}

/**
 * A missing parent counts the same as null, so top-level sections are siblings of each other.
 */
export const areSiblings = (a: TestCaseSection, b: TestCaseSection) =>
  (a.parentSectionId || null) === (b.parentSectionId || null);
