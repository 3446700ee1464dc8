import { middleOf, type RowLayout } from '../../../core/controls/rows/row-layout.ts';
import type { TestCase } from '../../../core/data/test-cases/test-case-records.ts';
import { reorderNeighbours } from '../../sections/reorder-neighbours.ts';
import type { TestCaseReorder } from '../tree-actions.ts';
import type { AddRow, TestCaseTreeRow, TreeRow } from '../tree-rows.ts';
import type { GroupedRecords } from '../visible-tree.ts';

/** Where a dragged test case would land if it were dropped now. */
export type TestCaseDrop = {
  /** The row that it is held over, unless that is free ground. */
  overKey: string | null;
  sectionId: string | null;
  /** Its place among the other test cases of that section. */
  index: number;
  /** Whether the request names the section; a drop on the test case's own section header does so too. */
  namesSection: boolean;
  /** The row before which it would stand. */
  gapAt: number;
};

export type HeldTestCase = {
  testCase: TestCase;
  /** Where the dragged card is, measured from the top of the list's content. */
  top: number;
  bottom: number;
  /** Absent when it is moved by keyboard. */
  pointer?: { height: number; isBesideRows: boolean };
};

type Tree = { rows: readonly TreeRow[]; layout: RowLayout; records: GroupedRecords };

export function findTestCaseDrop(tree: Tree, held: HeldTestCase): TestCaseDrop | undefined {
  const { rows, layout, records } = tree;
  const { testCase, pointer } = held;
  const centre = (held.top + held.bottom) / 2;
  const height = pointer?.height ?? centre;
  const ownSection = testCase.testCaseSectionId || null;
  const isBelowRows = rows.length === 0 || height > layout.endOf(rows.length - 1);
  if ((pointer?.isBesideRows && ownSection) || isBelowRows) return dropOutsideSections(tree, held);

  const index = layout.indexAt(height);
  const row = rows[index];
  if (!row || row.key === testCase.id) return undefined;
  if (row.kind === 'section') {
    return { overKey: row.key, sectionId: row.section.id, index: 0, namesSection: true, gapAt: index + 1 };
  }
  if (row.kind === 'add') return dropAtEnd(records, row, index, testCase);
  const sectionId = row.testCase.testCaseSectionId || null;
  if (sectionId === ownSection) return dropAmongSiblings(tree, row, index, testCase);
  // A keyboard stops at each row once, so it has to mean the same side of every row.
  const isBelow = !pointer || centre > middleOf(layout, index);
  const place = (records.testCasesIn.get(sectionId) ?? []).indexOf(row.testCase) + (isBelow ? 1 : 0);
  return {
    overKey: row.key,
    sectionId,
    index: place,
    namesSection: true,
    gapAt: isBelow ? index + 1 : index,
  };
}

/** Dragged downwards it lands after the row it is held over, upwards before it. */
function dropAmongSiblings(
  { rows, records }: Tree,
  row: TestCaseTreeRow,
  index: number,
  testCase: TestCase,
): TestCaseDrop {
  const sectionId = testCase.testCaseSectionId || null;
  const siblings = records.testCasesIn.get(sectionId) ?? [];
  const isAfterSource = rows.findIndex(({ key }) => key === testCase.id) < index;
  return {
    overKey: row.key,
    sectionId,
    index: siblings.indexOf(row.testCase),
    namesSection: false,
    gapAt: isAfterSource ? index + 1 : index,
  };
}

/** The buttons that end a section stand where its next test case would. */
function dropAtEnd(records: GroupedRecords, row: AddRow, index: number, testCase: TestCase): TestCaseDrop {
  const sectionId = row.section.id;
  return {
    overKey: row.key,
    sectionId,
    index: othersIn(records, sectionId, testCase).length,
    namesSection: sectionId !== testCase.testCaseSectionId,
    gapAt: index,
  };
}

function dropOutsideSections({ rows, layout, records }: Tree, { testCase, top }: HeldTestCase): TestCaseDrop {
  const others = othersIn(records, null, testCase);
  const first = rows.findIndex((row) => row.kind === 'testCase' && !row.testCase.testCaseSectionId);
  let index = 0;
  let gapAt = first < 0 ? rows.length : first;
  for (let at = gapAt; at < rows.length && middleOf(layout, at) < top; at++) {
    if (rows[at]?.key !== testCase.id) index += 1;
    gapAt = at + 1;
  }
  return { overKey: null, sectionId: null, index: Math.min(index, others.length), namesSection: true, gapAt };
}

const othersIn = (records: GroupedRecords, sectionId: string | null, testCase: TestCase) =>
  (records.testCasesIn.get(sectionId) ?? []).filter(({ id }) => id !== testCase.id);

export function toTestCaseReorder(
  records: GroupedRecords,
  testCase: TestCase,
  drop: TestCaseDrop,
): TestCaseReorder | undefined {
  const others = othersIn(records, drop.sectionId, testCase).map(({ id }) => id);
  const neighbours = reorderNeighbours(others.toSpliced(drop.index, 0, testCase.id), testCase.id);
  return neighbours && { ...neighbours, ...(drop.namesSection && { targetSectionId: drop.sectionId }) };
}
