/*
 * The name is trimmed before its length is checked, so one made of blanks is refused.
 */
import { z } from 'zod';

export const RunnerFormSchema = z.object({
  name: z.string().trim().min(1, 'testPlans.nameRequired').max(500),
  description: z.string().max(10_000),
  managerId: z.string().min(1).nullable(),
});
export type RunnerFormValues = z.infer<typeof RunnerFormSchema>;
