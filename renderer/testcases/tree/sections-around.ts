import type { GroupedRecords } from './visible-tree.ts';

/** The sections that a section or test case lies in. Stored parent links may form a cycle. */
export function sectionsAround({ sections, testCasesIn }: GroupedRecords, id: string): Set<string> {
  const parents = new Map(sections.map((section) => [section.id, section.parentSectionId]));
  const holder = [...testCasesIn].find(([, testCases]) => testCases.some((testCase) => testCase.id === id));
  const around = new Set<string>();
  let next = holder ? holder[0] : parents.get(id);
  while (next && !around.has(next)) {
    around.add(next);
    next = parents.get(next);
  }
  return around;
}
