/*
 * Gathers a test case, its steps and its design links into one snapshot. The snapshot is both what
 * writeScript reads and what gets hashed to notice changes, so each field put in here decides when
 * a script stops being current.
 */
import type { WebSourceSnapshot } from '../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase } from '../../records/test-cases.ts';

/** The test case as it reads now, with all that a script was written for. */
export function webSource(db: Records, testCase: TestCase): WebSourceSnapshot {
  const { id: testCaseId, projectId, caseNumber, testCaseSectionId, title, description } = testCase;
  const { type, priority, version, status, references, preconditions, platform, labels } = testCase;
  const { displayOrder, createdAt, updatedAt } = testCase;
  // Read once for the whole test case and then shared out: links without a step belong to the test
  // case itself.
  const links = db.testCaseDesigns.where({ testCaseId }).all();
  const linksOf = (stepId: string | null) =>
    links.filter((link) => link.stepId === stepId).map(({ designId }) => ({ designId }));
  const about = { title, description, type, priority, version, status, references, preconditions };
  return {
    schemaVersion: 1,
    testCase: {
      id: testCaseId,
      projectId,
      caseNumber,
      creationSource: 'MANUAL',
      testCaseSectionId,
      ...about,
      platform,
      labels,
      displayOrder,
      createdAt,
      updatedAt,
      designLinks: linksOf(null),
      steps: db.testCaseSteps
        .where({ testCaseId })
        .all()
        .map(({ testCaseId: _, ...step }) => {
          // The first link also gives the step its single designId, or null if it has none.
          const designLinks = linksOf(step.id);
          return { ...step, designId: designLinks[0]?.designId ?? null, status: 'READY', designLinks };
        }),
    },
  };
}
