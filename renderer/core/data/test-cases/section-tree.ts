import type { TestCase, TestCaseSection } from './test-case-records.ts';

/** The section and every one below it. Parent links that form a cycle end the walk. */
export function descendantSectionIds(sections: readonly TestCaseSection[], sectionId: string): string[] {
  const children = Map.groupBy(sections, (section) => section.parentSectionId);
  const found = new Set([sectionId]);
  for (const id of found) {
    for (const child of children.get(id) ?? []) found.add(child.id);
  }
  return [...found];
}

/** What a deletion of the section takes with it. */
export function sectionDeleteImpact(
  sections: readonly TestCaseSection[],
  testCases: readonly Pick<TestCase, 'testCaseSectionId'>[],
  sectionId: string,
) {
  const sectionIds = descendantSectionIds(sections, sectionId);
  const deleted = new Set<string | null>(sectionIds);
  return {
    sectionIds,
    childSections: sectionIds.length - 1,
    testCases: testCases.filter((testCase) => deleted.has(testCase.testCaseSectionId)).length,
  };
}
