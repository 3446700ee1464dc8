import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';

/** Sections with their parents, and test cases with their sections, each in the order written. */
export function treeRecords(parents: Record<string, string | null>, places: Record<string, string | null>) {
  const sections = Object.entries(parents).map(([id, parentSectionId], displayOrder) => ({
    id,
    title: `Section ${id}`,
    parentSectionId,
    displayOrder,
  }));
  const testCases = Object.entries(places).map(([id, testCaseSectionId], displayOrder) => ({
    id,
    title: `Case ${id}`,
    description: null,
    caseNumber: displayOrder + 1,
    testCaseSectionId,
    displayOrder,
  }));
  return { sections: sections as TestCaseSection[], testCases: testCases as unknown as TestCase[] };
}
