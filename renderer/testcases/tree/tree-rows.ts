import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { buildVisibleTree, groupRecords, type SectionBranch, type VisibleTree } from './visible-tree.ts';

/** Where a row stands among the rows that share its parent, as assistive technology tells it. */
type Place = { level: number; position: number; siblings: number };

export type SectionRow = Place & {
  kind: 'section';
  key: string;
  section: TestCaseSection;
  isExpanded: boolean;
};
export type TestCaseTreeRow = Place & { kind: 'testCase'; key: string; testCase: TestCase };
/** The end of a section, where something can be added to it. */
export type AddRow = { kind: 'add'; key: string; level: number; section: TestCaseSection };

export type TreeRow = SectionRow | TestCaseTreeRow | AddRow;

type Options = {
  isCollapsed: (section: TestCaseSection) => boolean;
  /** Whether each section ends with a row to add something. */
  hasAddRows: boolean;
};

/** The place where something is added to a section, or outside all sections. */
export const addRowKey = (sectionId: string | null) => `add:${sectionId ?? ''}`;

/** The tree as the list of rows that it is drawn as, from top to bottom. */
export function flattenTree(tree: VisibleTree, { isCollapsed, hasAddRows }: Options): TreeRow[] {
  const rows: TreeRow[] = [];

  const addTestCases = (testCases: TestCase[], level: number, before: number) => {
    const siblings = before + testCases.length;
    for (const [index, testCase] of testCases.entries()) {
      const position = before + index + 1;
      rows.push({ kind: 'testCase', key: testCase.id, level, position, siblings, testCase });
    }
  };
  const addBranches = (branches: SectionBranch[], level: number, after: number) => {
    const siblings = branches.length + after;
    for (const [index, { section, children, testCases }] of branches.entries()) {
      const isExpanded = !isCollapsed(section);
      const place = { level, position: index + 1, siblings };
      rows.push({ kind: 'section', key: section.id, ...place, section, isExpanded });
      if (!isExpanded) continue;
      addBranches(children, level + 1, testCases.length);
      addTestCases(testCases, level + 1, children.length);
      if (hasAddRows) {
        rows.push({ kind: 'add', key: addRowKey(section.id), level: level + 1, section });
      }
    }
  };

  addBranches(tree.roots, 1, tree.ungrouped.length);
  addTestCases(tree.ungrouped, 1, tree.roots.length);
  return rows;
}

/** Test cases as the whole tree shows them from top to bottom, whatever order they come in. */
export function inTreeOrder<Entry extends TestCase>(
  sections: readonly TestCaseSection[],
  testCases: readonly Entry[],
): Entry[] {
  const tree = buildVisibleTree(groupRecords(sections, testCases), '');
  const rows = flattenTree(tree, { isCollapsed: () => false, hasAddRows: false });
  const places = new Map(rows.map(({ key }, place) => [key, place]));
  const placeOf = ({ id }: Entry) => places.get(id) ?? rows.length;
  return testCases.toSorted((a, b) => placeOf(a) - placeOf(b));
}
