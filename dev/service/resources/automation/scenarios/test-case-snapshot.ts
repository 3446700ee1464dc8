import { isDeepStrictEqual } from 'node:util';
import type { TestCaseSnapshot } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';

/** The test case as it reads now; nothing once it is gone. */
export function snapshotOf(db: Records, testCaseId: string): TestCaseSnapshot | undefined {
  const testCase = db.testCases.find(testCaseId);
  if (!testCase) return undefined;
  const { id, projectId, title, description, preconditions } = testCase;
  const steps = db.testCaseSteps.where({ testCaseId }).all();
  return {
    schemaVersion: 1,
    testCase: {
      id,
      projectId,
      title,
      description,
      preconditions,
      steps: steps.map((step) => ({
        id: step.id,
        title: step.title,
        descriptionHTML: step.descriptionHTML,
        expectedResultHTML: step.expectedResultHTML,
      })),
    },
  };
}

/** Whether the test case still reads as it did. */
export function isCurrent(db: Records, snapshot: TestCaseSnapshot): boolean {
  return isDeepStrictEqual(snapshot, snapshotOf(db, snapshot.testCase.id));
}
