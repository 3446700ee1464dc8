/*
 * Fills a project with test cases in bulk, by going round the written examples until every section
 * is full. One counter picks the example and numbers the test case, and runs on across sections,
 * while the display order starts again in each.
 */
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { addSection } from '../resources/test-cases/sections.ts';
import type { WrittenSection } from './test-case-text.ts';
import { fieldsOf, textsOf } from './test-cases.ts';

/**
 * 20 areas × 20 sections × 25 test cases make 10,000.
 */
const areas = 20;
const sectionsInArea = 20;
const testCasesInSection = 25;

/** Ten thousand test cases in 400 sections, made of the written ones over and over. */
export function addManyTestCases(db: Records, project: Project, written: WrittenSection[]): void {
  const examples = written.flatMap((section) => section.testCases);
  let caseNumber = 0;
  for (let area = 1; area <= areas; area++) {
    let parentSectionId: string | null = null;
    for (let place = 0; place < sectionsInArea; place++) {
      const title = place === 0 ? `Area ${area}` : `Area ${area}.${place}`;
      const section = addSection(db, project, { title, description: null, parentSectionId });
      // Set by the first section of an area and kept for the rest, so Area 1 lies at the top and
      // Area 1.1 to Area 1.19 lie under it.
      parentSectionId ??= section.id;
      for (let displayOrder = 0; displayOrder < testCasesInSection; displayOrder++) {
        // The counter is read before it is raised: test case 1 uses example 0, and with 60
        // examples test case 61 would use it again.
        const example = examples[caseNumber % examples.length];
        // Without examples the remainder is NaN and nothing is found, so filling ends after the
        // first section.
        if (!example) return;
        caseNumber += 1;
        // The number in the title tells apart test cases made from the same example.
        const testCase = db.testCases.add({
          ...fieldsOf(example.words),
          projectId: project.id,
          caseNumber,
          testCaseSectionId: section.id,
          creatorId: project.userId,
          title: `${example.title} (${caseNumber})`,
          description: null,
          version: null,
          labels: example.labels,
          references: null,
          preconditions: example.preconditions ?? null,
          displayOrder,
        });
        for (const [order, step] of example.steps.entries()) {
          db.testCaseSteps.add({ ...textsOf(step), testCaseId: testCase.id, displayOrder: order });
        }
      }
    }
  }
}
