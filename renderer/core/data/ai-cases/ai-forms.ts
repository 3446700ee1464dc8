import { z } from 'zod';

/** Stands for no section in a select, which knows no empty value. */
export const NO_SECTION_VALUE = '__none__';

export const MAX_STEPS_OPTIONS = [10, 20, 30, 50, 100];
export const DEFAULT_MAX_STEPS = 20;

const ids = z.array(z.string());

export const aiGenerationFormSchema = z.object({
  profileId: z.string().trim().min(1, 'testcases.ai.profileRequired'),
  mode: z.enum(['pipeline', 'fast']),
  featureDescription: z
    .string()
    .trim()
    .min(3, 'testcases.ai.requestInvalid')
    .max(5000, 'testcases.ai.requestInvalid'),
  sectionId: z.string().min(1),
  designIds: ids.min(1, 'testcases.ai.context.designRequired'),
  ruleIds: ids,
  maxSteps: z.int().min(1).max(100),
});
export type AiGenerationForm = z.infer<typeof aiGenerationFormSchema>;

export const aiAnalysisFormSchema = z.object({
  designIds: ids.min(1, 'testcases.aiAnalysis.contextSelect.designRequired'),
  ruleIds: ids,
  testCaseIds: ids.min(1, 'testcases.aiAnalysis.contextSelect.testCaseRequired'),
});
