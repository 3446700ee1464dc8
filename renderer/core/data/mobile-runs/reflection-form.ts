import { z } from 'zod';

export const REFLECTION_MEMO_LIMIT = 2000;

export const ReflectionForm = z.object({
  milestoneId: z.string(),
  runnerId: z.string().min(1),
  recordId: z.string().min(1),
  /** The user has compared both versions of the test case. */
  reviewed: z.literal(true),
  memo: z.string().max(REFLECTION_MEMO_LIMIT),
});
export type ReflectionForm = z.infer<typeof ReflectionForm>;
