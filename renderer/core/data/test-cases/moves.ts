import { changeRecord } from '../cached-views.ts';
import { findSectionRef } from './test-case-patch.ts';
import type {
  SectionMoveRequest,
  TestCase,
  TestCaseMoveRequest,
  TestCaseSection,
} from './test-case-records.ts';

/**
 * Less than the service's distance between two records, so that a record added at the end later stands after a moved
 * one.
 */
const closeBy = 0.5;

type Tree = { testCases: TestCase[]; sections: TestCaseSection[] };

export function moveSection<Moved extends Tree>(tree: Moved, move: SectionMoveRequest): Moved {
  const parentId = tree.sections.find(({ id }) => id === move.movedId)?.parentSectionId;
  const siblings = tree.sections.filter(({ parentSectionId }) => parentSectionId === parentId);
  const displayOrder = orderAmong(siblings, move);
  const sections = changeRecord(tree.sections, move.movedId, (section) => ({ ...section, displayOrder }));
  return { ...tree, sections };
}

export function moveTestCase<Moved extends Tree>(tree: Moved, move: TestCaseMoveRequest): Moved {
  const moved = tree.testCases.find(({ id }) => id === move.movedId);
  const { targetSectionId = moved?.testCaseSectionId ?? null } = move;
  const siblings = tree.testCases.filter(({ testCaseSectionId }) => testCaseSectionId === targetSectionId);
  const displayOrder = orderAmong(siblings, move);
  const testCases = changeRecord(tree.testCases, move.movedId, (testCase) => ({
    ...testCase,
    displayOrder,
    testCaseSectionId: targetSectionId,
    testCaseSection: findSectionRef(tree.sections, targetSectionId),
  }));
  return { ...tree, testCases };
}

/** The place between the two neighbours, of which one may have been deleted since. */
function orderAmong(
  siblings: { id: string; displayOrder: number }[],
  { movedId, beforeId, afterId }: SectionMoveRequest,
): number {
  const others = siblings
    .filter(({ id }) => id !== movedId)
    .toSorted((one, other) => one.displayOrder - other.displayOrder);
  const placeOf = (neighbourId: string | null) => others.findIndex(({ id }) => id === neighbourId);
  const next = placeOf(afterId);
  const end = beforeId === null ? 0 : others.length;
  const place = placeOf(beforeId) + 1 || (next < 0 ? end : next);
  const before = others[place - 1]?.displayOrder;
  const after = others[place]?.displayOrder;
  if (before === undefined) return after === undefined ? 0 : after - closeBy;
  return before + Math.min(closeBy, ((after ?? Number.POSITIVE_INFINITY) - before) / 2);
}
