/*
 * Builds the test case views that the routes answer with. Related designs and sections are loaded
 * with one query per kind and looked up by id, so a long list costs no more queries than a short
 * one. testCaseDetail takes the list view of a single test case and adds its steps.
 */
import type { Design } from '../../records/designs.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase } from '../../records/test-cases.ts';
import { byId } from '../designs/design-views.ts';

/** Test cases as lists show them: with their section and the designs of the test case as a whole. */
export function shownTestCases(db: Records, testCases: TestCase[]) {
  // A link without a step belongs to the test case as a whole; those of single steps are left to
  // shownSteps.
  const links = db.testCaseDesigns.where({ testCaseId: testCases.map(({ id }) => id), stepId: null }).all();
  const linksOf = Map.groupBy(links, (link) => link.testCaseId);
  const designs = byId(db.designs.where({ id: [...new Set(links.map((link) => link.designId))] }).all());
  const sectionIds = new Set(testCases.flatMap((testCase) => testCase.testCaseSectionId ?? []));
  const sections = byId(db.testCaseSections.where({ id: [...sectionIds] }).all());

  return testCases.map((testCase) => {
    const section = sections.get(testCase.testCaseSectionId ?? '');
    // Links whose design is not found are dropped instead of showing up as gaps.
    const shown = (linksOf.get(testCase.id) ?? []).flatMap((link) => designs.get(link.designId) ?? []);
    return {
      ...testCase,
      testCaseSection: section ? { id: section.id, title: section.title } : null,
      designs: shown.map(designRef),
    };
  });
}

export function testCaseDetail(db: Records, testCase: TestCase) {
  const [shown] = shownTestCases(db, [testCase]);
  return { ...shown, steps: shownSteps(db, testCase) };
}

/**
 * Loads the links of the test case once and shares them out by step. Links of the test case as a
 * whole match no step and fall away here.
 */
export function shownSteps(db: Records, testCase: { id: string }) {
  const links = db.testCaseDesigns.where({ testCaseId: testCase.id }).all();
  const designs = byId(db.designs.where({ id: links.map((link) => link.designId) }).all());
  const steps = db.testCaseSteps.where({ testCaseId: testCase.id }).all();
  return steps.map((step) => {
    const own = links
      .filter((link) => link.stepId === step.id)
      .flatMap((link) => designs.get(link.designId) ?? []);
    // The first design is repeated as design and designId; both are null for a step without
    // designs.
    const [first = null] = own.map(designRef);
    return { ...step, designs: own.map(designRef), design: first, designId: first?.id ?? null };
  });
}

function designRef({ id, title, imageUrl }: Design) {
  return { id, title, imageUrl };
}
