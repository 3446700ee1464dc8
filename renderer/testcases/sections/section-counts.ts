import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';

/** How many test cases lie in each section and below it; a section without any has no entry. */
export function countTestCasesPerSection(
  sections: readonly Pick<TestCaseSection, 'id' | 'parentSectionId'>[],
  testCases: readonly Pick<TestCase, 'testCaseSectionId'>[],
): Map<string, number> {
  const parents = new Map(sections.map((section) => [section.id, section.parentSectionId]));
  const own = new Map<string, number>();
  for (const { testCaseSectionId: id } of testCases) {
    if (id) own.set(id, (own.get(id) ?? 0) + 1);
  }
  const counts = new Map<string, number>();
  for (const [sectionId, count] of own) {
    // Stored parent links may form a cycle.
    const met = new Set<string>();
    for (let id: string | null | undefined = sectionId; id && !met.has(id); id = parents.get(id)) {
      met.add(id);
      counts.set(id, (counts.get(id) ?? 0) + count);
    }
  }
  return counts;
}
