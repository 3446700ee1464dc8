import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import type { TestCaseSection } from '../core/data/test-cases/test-case-records.ts';

/** The test cases that are linked to any of these designs, directly or by a step, and those of `keptIds`. */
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

/** The sections that hold these test cases and those of `keptIds`, with all sections above them, in their own order. */
export function sectionsOfTestCases(
  sections: readonly TestCaseSection[],
  testCases: readonly MappedTestCase[],
  keptIds: readonly string[] = [],
): TestCaseSection[] {
  const parents = new Map(sections.map(({ id, parentSectionId }) => [id, parentSectionId]));
  const reached = new Set<string>();
  for (const lowest of [...testCases.map((one) => one.testCaseSectionId), ...keptIds]) {
    // Ends at a section that was reached before, which also ends a circle.
    for (let id = lowest; id && !reached.has(id); id = parents.get(id) ?? null) reached.add(id);
  }
  return sections.filter(({ id }) => reached.has(id));
}
