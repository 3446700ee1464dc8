import { expect, test } from 'vitest';
import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import type { TestCaseSection } from '../core/data/test-cases/test-case-records.ts';
import { sectionsOfTestCases, testCasesOfDesigns } from './linked-test-cases.ts';

const testCase = (
  id: string,
  testCaseSectionId: string | null,
  designIds: string[],
  stepDesignIds: string[],
) => ({ id, testCaseSectionId, designIds, stepDesignIds }) as MappedTestCase;
const section = (id: string, parentSectionId: string | null) => ({ id, parentSectionId }) as TestCaseSection;

const testCases = [
  testCase('direct', 'child', ['a'], []),
  testCase('by step', 'loop 1', ['b'], ['a']),
  testCase('other', 'elsewhere', ['b'], ['c']),
];
const sections = [
  section('elsewhere', null),
  section('child', 'parent'),
  section('parent', null),
  section('loop 1', 'loop 2'),
  section('loop 2', 'loop 1'),
];

test('selected designs leave their test cases and the sections above them, also where these run in a circle', () => {
  const linked = testCasesOfDesigns(testCases, ['a']);
  expect(linked.map(({ id }) => id)).toEqual(['direct', 'by step']);
  expect(sectionsOfTestCases(sections, linked).map(({ id }) => id)).toEqual([
    'child',
    'parent',
    'loop 1',
    'loop 2',
  ]);
  expect(sectionsOfTestCases(sections, [], ['child']).map(({ id }) => id)).toEqual(['child', 'parent']);
});
