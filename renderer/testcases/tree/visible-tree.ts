import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';

/** Sections and test cases by what they lie in, in the order in which they are shown. */
export type GroupedRecords = {
  sections: readonly TestCaseSection[];
  childSections: ReadonlyMap<string | null, TestCaseSection[]>;
  testCasesIn: ReadonlyMap<string | null, TestCase[]>;
};

export type SectionBranch = {
  section: TestCaseSection;
  children: SectionBranch[];
  testCases: TestCase[];
};

export type VisibleTree = {
  roots: SectionBranch[];
  /** Test cases without a section. */
  ungrouped: TestCase[];
};

type Placed = { id: string; displayOrder: number };

const inOrder = (a: Placed, b: Placed) => a.displayOrder - b.displayOrder || a.id.localeCompare(b.id);

export function groupRecords(
  sections: readonly TestCaseSection[],
  testCases: readonly TestCase[],
): GroupedRecords {
  return {
    sections,
    childSections: Map.groupBy(sections.toSorted(inOrder), (section) => section.parentSectionId || null),
    testCasesIn: Map.groupBy(testCases.toSorted(inOrder), (testCase) => testCase.testCaseSectionId || null),
  };
}

/**
 * What is left of the tree for a search term (in lower case, or empty) and the place that is looked at: "none"
 * for the test cases without a section, a section, or everything. Some rows are kept whatever they say.
 */
export function buildVisibleTree(
  { sections, childSections, testCasesIn }: GroupedRecords,
  term: string,
  place?: 'none' | TestCaseSection,
  keptIds: ReadonlySet<string> = new Set(),
): VisibleTree {
  const isMatch = (testCase: TestCase) => searchableText(testCase).includes(term) || keptIds.has(testCase.id);
  const matching = (sectionId: string | null) => {
    const testCases = testCasesIn.get(sectionId) ?? [];
    return term ? testCases.filter(isMatch) : testCases;
  };
  // Stored parent links may form a cycle.
  const visited = new Set<string>();
  const toBranch = (section: TestCaseSection): SectionBranch[] => {
    if (visited.has(section.id)) return [];
    visited.add(section.id);
    const children = (childSections.get(section.id) ?? []).flatMap(toBranch);
    const testCases = matching(section.id);
    const isMatch = inOneForm(section.title).toLowerCase().includes(term) || keptIds.has(section.id);
    return isMatch || children.length > 0 || testCases.length > 0 ? [{ section, children, testCases }] : [];
  };

  if (place === 'none') return { roots: [], ungrouped: matching(null) };
  if (place) return { roots: toBranch(place), ungrouped: [] };
  const roots = (childSections.get(null) ?? []).flatMap(toBranch);
  // Sections that no top-level one leads to, as their parent is missing or below them.
  const lost = sections.flatMap(toBranch);
  return { roots: [...roots, ...lost], ungrouped: matching(null) };
}

export function countVisible({ roots, ungrouped }: VisibleTree): { sections: number; testCases: number } {
  const total = { sections: 0, testCases: ungrouped.length };
  const count = (branch: SectionBranch) => {
    total.sections += 1;
    total.testCases += branch.testCases.length;
    branch.children.forEach(count);
  };
  roots.forEach(count);
  return total;
}

const searchableTexts = new WeakMap<TestCase, string>();

/** Made once for each record, as every key in the search box passes over all of them. */
function searchableText(testCase: TestCase): string {
  const known = searchableTexts.get(testCase);
  if (known !== undefined) return known;
  const { title, description, caseNumber } = testCase;
  const parts = `${title}\n${description ?? ''}\n${formatTestCaseCode(caseNumber) ?? ''}`;
  const text = inOneForm(parts).toLowerCase();
  searchableTexts.set(testCase, text);
  return text;
}
