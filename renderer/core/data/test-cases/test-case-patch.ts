import type { UpdatedAt } from '../version-tokens.ts';
import type {
  SectionRef,
  TestCase,
  TestCaseCreateInput,
  TestCaseHierarchySnapshot,
  TestCaseSection,
  TestCaseStep,
  TestCaseUpdatePayload,
} from './test-case-records.ts';

/** Distance between neighbours, which leaves room for test cases that are moved between them. */
const displayOrderStep = 1024;

export type TestCasePatch = Partial<TestCaseUpdatePayload>;

/** The test case as it will read once the service has taken the patch; a null counts as a value. */
export function applyTestCasePatch<Entry extends TestCase>(
  entry: Entry,
  patch: TestCasePatch,
  sections: readonly TestCaseSection[],
): Entry {
  const { steps: _steps, expectedUpdatedAt: _token, ...fields } = patch;
  const changes = Object.entries(fields).filter(([, value]) => value !== undefined);
  const patched = { ...entry, ...Object.fromEntries(changes) };
  if (patch.testCaseSectionId !== undefined) {
    patched.testCaseSection = findSectionRef(sections, patch.testCaseSectionId);
  }
  return patched;
}

export function findSectionRef(sections: readonly TestCaseSection[], id: string | null): SectionRef | null {
  const section = id ? sections.find((candidate) => candidate.id === id) : undefined;
  return section ? { id: section.id, title: section.title } : null;
}

const placeholderPrefix = 'optimistic-testcase:';

/** Whether the test case still waits for the service, which doesn't know this id. */
export const isOptimisticTestCaseId = (id: string) => id.startsWith(placeholderPrefix);

/**
 * Leaves out the placeholders of new test cases, with which nothing can be done until the service has stored them.
 */
export const storedTestCases = (testCases: TestCase[] = []) =>
  testCases.filter(({ id }) => !isOptimisticTestCaseId(id));

/** What stands for a new test case, at the end of its section, until the service has answered. */
export function buildOptimisticTestCase(
  input: TestCaseCreateInput,
  hierarchy: TestCaseHierarchySnapshot | undefined,
): TestCase {
  const testCaseSectionId = input.testCaseSectionId ?? null;
  let lastOrder = -displayOrderStep;
  for (const testCase of hierarchy?.testCases ?? []) {
    if (testCase.testCaseSectionId === testCaseSectionId && testCase.displayOrder > lastOrder) {
      lastOrder = testCase.displayOrder;
    }
  }
  const now = new Date().toISOString();
  return {
    id: placeholderPrefix + crypto.randomUUID(),
    caseNumber: null,
    projectId: input.projectId,
    testCaseSectionId,
    testCaseSection: findSectionRef(hierarchy?.sections ?? [], testCaseSectionId),
    creatorId: null,
    title: input.title,
    description: input.description ?? null,
    type: input.type ?? null,
    priority: input.priority ?? null,
    version: input.version ?? null,
    status: input.status ?? null,
    references: input.references ?? null,
    preconditions: input.preconditions ?? null,
    platform: input.platform ?? [],
    labels: input.labels ?? [],
    designs: [],
    displayOrder: lastOrder + displayOrderStep,
    createdAt: now,
    updatedAt: now as UpdatedAt,
  };
}

/** Designs that a record's steps name, each once, in the order first met. */
export function stepDesignIdsOf(record: { steps: readonly Pick<TestCaseStep, 'designs' | 'designId'>[] }) {
  const ids = record.steps.flatMap((step) => [
    ...step.designs.map((design) => design.id),
    ...(step.designId ? [step.designId] : []),
  ]);
  return [...new Set(ids)];
}
