import { z } from 'zod';

const Text = z.string().nullable();

export const TestCaseStepSnapshot = z.object({
  id: z.string(),
  title: Text,
  descriptionHTML: Text,
  expectedResultHTML: Text,
});
export type TestCaseStepSnapshot = z.infer<typeof TestCaseStepSnapshot>;

/** A test case as it read at some moment, with what a tester has to go by. */
export const TestCaseSnapshot = z.object({
  schemaVersion: z.literal(1),
  testCase: z.object({
    id: z.string(),
    title: z.string(),
    description: Text,
    preconditions: Text,
    steps: z.array(TestCaseStepSnapshot).max(500),
  }),
});
export type TestCaseSnapshot = z.infer<typeof TestCaseSnapshot>;

export type ComparedTestCase = TestCaseSnapshot['testCase'];

/** Undefined unless the snapshot is complete: half a comparison would mislead. */
export const readSnapshot = (snapshot: unknown): ComparedTestCase | undefined =>
  TestCaseSnapshot.safeParse(snapshot).data?.testCase;
