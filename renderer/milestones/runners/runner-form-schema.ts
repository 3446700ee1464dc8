import { z } from 'zod';

export const RunnerFormSchema = z.object({
  name: z.string().trim().min(1, 'testPlans.nameRequired').max(500, 'desktopWorkspace.validation'),
  description: z.string().max(10_000, 'desktopWorkspace.validation'),
  managerId: z.string().min(1).nullable(),
});
export type RunnerFormValues = z.infer<typeof RunnerFormSchema>;
