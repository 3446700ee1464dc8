import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import type { SectionBranch, VisibleTree } from '../tree/visible-tree.ts';

/** The tree as it is navigated: only what a top-level section leads to, test cases in the order received. */
export function buildSidebarTree(
  sections: readonly TestCaseSection[],
  testCases: readonly TestCase[],
): VisibleTree {
  const ordered = sections.toSorted((a, b) => (a.displayOrder ?? 0) - (b.displayOrder ?? 0));
  const childSections = Map.groupBy(ordered, (section) => section.parentSectionId || null);
  const testCasesIn = Map.groupBy(testCases, (testCase) => testCase.testCaseSectionId || null);
  const toBranch = (section: TestCaseSection): SectionBranch => ({
    section,
    children: (childSections.get(section.id) ?? []).map(toBranch),
    testCases: testCasesIn.get(section.id) ?? [],
  });
  return {
    roots: (childSections.get(null) ?? []).map(toBranch),
    ungrouped: testCasesIn.get(null) ?? [],
  };
}
