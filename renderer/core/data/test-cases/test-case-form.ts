import { z } from 'zod';

const stepSchema = z.object({
  /** Only a stored step has one. */
  id: z.string().optional(),
  title: z.string().trim().max(500),
  descriptionHTML: z.string().max(100_000),
  expectedResultHTML: z.string().max(100_000),
  designIds: z.array(z.string().min(1).max(200)).max(1000),
});

/** The test-case editor's record; the caller passes the text for an empty title in the user's language. */
export const testCaseFormSchema = (titleRequiredMessage: string) =>
  z.object({
    projectId: z.string().min(1),
    testCaseSectionId: z.string().nullable(),
    title: z.string().trim().min(1, titleRequiredMessage).max(500),
    description: z.string().max(10_000),
    type: z.string().max(100),
    priority: z.string().max(50),
    version: z.string().max(100),
    status: z.string().max(50),
    platform: z.array(z.string().min(1).max(100)).max(6),
    labels: z.array(z.string().trim().min(1).max(100)).max(50),
    references: z.string().max(10_000),
    preconditions: z.string().max(10_000),
    steps: z.array(stepSchema).max(500),
  });
export type TestCaseFormValues = z.infer<ReturnType<typeof testCaseFormSchema>>;

/** How optional texts are stored: a blank one as null. */
export const trimOrNull = (text: string) => text.trim() || null;
