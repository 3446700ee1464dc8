import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import type { TestCaseSection } from '../core/data/test-cases/test-case-records.ts';

/** The test cases that are linked to any of these designs, by themselves or by a step, and some that stay anyway. */
export function testCasesOfDesigns(
  testCases: readonly MappedTestCase[],
  designIds: readonly string[],
  keptIds: readonly string[] = [],
): MappedTestCase[] {
  const wanted = new Set(designIds);
  const isWanted = (id: string) => wanted.has(id);
  return testCases.filter(
    (one) => one.designIds.some(isWanted) || one.stepDesignIds.some(isWanted) || keptIds.includes(one.id),
  );
}

/** The sections on the way to these test cases, in their own order. */
export function sectionsOfTestCases(
  sections: readonly TestCaseSection[],
  testCases: readonly MappedTestCase[],
): TestCaseSection[] {
  const parents = new Map(sections.map(({ id, parentSectionId }) => [id, parentSectionId]));
  const reached = new Set<string>();
  for (const { testCaseSectionId } of testCases) {
    // A chain that was walked before, or that leads back into itself, ends here.
    for (let id = testCaseSectionId; id && !reached.has(id); id = parents.get(id) ?? null) reached.add(id);
  }
  return sections.filter(({ id }) => reached.has(id));
}
