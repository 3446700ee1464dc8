import { expect, test } from 'vitest';
import { sectionDeleteImpact } from './section-tree.ts';
import type { TestCaseSection } from './test-case-records.ts';

test('a deletion takes all sections below and their test cases, also when parents form a circle', () => {
  const parents = { a: 'd', b: 'a', c: 'a', d: 'c', e: null };
  const sections = Object.entries(parents).map(
    ([id, parentSectionId]) => ({ id, parentSectionId }) as TestCaseSection,
  );
  const testCases = ['a', 'd', 'd', 'e', null].map((testCaseSectionId) => ({ testCaseSectionId }));
  expect(sectionDeleteImpact(sections, testCases, 'a')).toMatchObject({ childSections: 3, testCases: 3 });
  expect(sectionDeleteImpact(sections, testCases, 'e')).toMatchObject({ childSections: 0, testCases: 1 });
});
