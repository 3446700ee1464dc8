import { changeRecord } from '../cached-views.ts';
import { findSectionRef } from './test-case-patch.ts';
import type {
  SectionMoveRequest,
  TestCase,
  TestCaseMoveRequest,
  TestCaseSection,
} from './test-case-records.ts';

type Tree = { testCases: TestCase[]; sections: TestCaseSection[] };
type Ordered = { id: string; displayOrder: number };

export function moveSection<Moved extends Tree>(tree: Moved, move: SectionMoveRequest): Moved {
  const parentId = tree.sections.find(({ id }) => id === move.movedId)?.parentSectionId;
  const siblings = tree.sections.filter(({ parentSectionId }) => parentSectionId === parentId);
  return { ...tree, sections: putInOrder(tree.sections, siblings, move) };
}

export function moveTestCase<Moved extends Tree>(tree: Moved, move: TestCaseMoveRequest): Moved {
  const moved = tree.testCases.find(({ id }) => id === move.movedId);
  const { targetSectionId = moved?.testCaseSectionId ?? null } = move;
  const siblings = tree.testCases.filter(({ testCaseSectionId }) => testCaseSectionId === targetSectionId);
  const testCases = changeRecord(tree.testCases, move.movedId, (testCase) => ({
    ...testCase,
    testCaseSectionId: targetSectionId,
    testCaseSection: findSectionRef(tree.sections, targetSectionId),
  }));
  return { ...tree, testCases: putInOrder(testCases, siblings, move) };
}

/** A new section stands behind the others, which own moves may have left with higher numbers than the service has. */
export const behind = (sections: TestCaseSection[], added: TestCaseSection): TestCaseSection => {
  const siblings = sections.filter(({ parentSectionId }) => parentSectionId === added.parentSectionId);
  const numbers = siblings.map(({ displayOrder }) => displayOrder + 1);
  return { ...added, displayOrder: Math.max(added.displayOrder, ...numbers) };
};

/**
 * Puts the moved record between its two neighbours, of which one may have been deleted since. The siblings share out the
 * numbers that they have, so that a record which the service adds at the end later stands behind them all.
 */
function putInOrder<Item extends Ordered>(
  records: Item[],
  siblings: Ordered[],
  { movedId, beforeId, afterId }: SectionMoveRequest,
): Item[] {
  const sorted = siblings.toSorted((one, other) => one.displayOrder - other.displayOrder);
  const ids = sorted.map(({ id }) => id).filter((id) => id !== movedId);
  const next = ids.indexOf(afterId ?? '');
  const end = beforeId === null ? 0 : ids.length;
  const place = ids.indexOf(beforeId ?? '') + 1 || (next < 0 ? end : next);
  const numbers = sorted.map(({ displayOrder }) => displayOrder);
  if (numbers.length === ids.length) numbers.push((numbers.at(-1) ?? -1) + 1);
  const orders = new Map(ids.toSpliced(place, 0, movedId).map((id, index) => [id, numbers[index]]));
  return records.map((record) => {
    const displayOrder = orders.get(record.id) ?? record.displayOrder;
    return displayOrder === record.displayOrder ? record : { ...record, displayOrder };
  });
}
