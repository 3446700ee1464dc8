/*
 * Defines the values behind the form for a new plan or runner, with one schema for each mode and
 * an empty start. Both modes share every field.
 */
import { z } from 'zod';
import { platforms } from '../../core/controls/platforms/platforms.tsx';

/** What can be made from the head of the milestones page. */
export type CreationMode = 'plan' | 'runner';

const ItemValues = z.object({
  title: z.string().trim().min(1).max(200),
  description: z.string().max(5000),
  milestoneId: z.string().min(1),
  planId: z.string(),
  platform: z.enum(platforms),
  caseIds: z.array(z.string()).max(1000),
});
export type ItemValues = z.infer<typeof ItemValues>;

/**
 * A plan may leave planId empty; a runner is refused without one.
 */
export const itemSchemas: Record<CreationMode, z.ZodType<ItemValues, ItemValues>> = {
  plan: ItemValues,
  runner: ItemValues.extend({ planId: z.string().min(1) }),
};

export const noItem: ItemValues = {
  title: '',
  description: '',
  milestoneId: '',
  planId: '',
  platform: 'ANDROID',
  caseIds: [],
};
