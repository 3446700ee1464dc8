import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { groupRecords, type SectionBranch, type VisibleTree } from '../tree/visible-tree.ts';

/** The tree as it is navigated: only what a top-level section leads to, in the order in which the list shows it. */
export function buildSidebarTree(
  sections: readonly TestCaseSection[],
  testCases: readonly TestCase[],
): VisibleTree {
  const { childSections, testCasesIn } = groupRecords(sections, testCases);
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
