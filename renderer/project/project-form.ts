import { z } from 'zod';
import {
  type ExecutionTargets,
  executionTargetsSchema,
} from '../../shared/contracts/mobile-runs/execution-targets.ts';
import {
  PLATFORM_TARGET_FIELDS,
  PROJECT_TARGET_MESSAGE_KEYS,
} from '../core/data/projects/platform-target-fields.ts';
import { projectLogoFileSchema } from '../core/data/projects/project-logo.ts';
import { API_ERROR_KEYS } from '../core/errors/api-error-keys.ts';

export const titleMaxLength = 200;
export const descriptionMaxLength = 5000;

export const projectTitleSchema = z.object({
  title: z
    .string()
    .trim()
    .min(1, API_ERROR_KEYS.projectNameRequired)
    .max(titleMaxLength, API_ERROR_KEYS.projectNameTooLong),
});

export const projectBasicsSchema = projectTitleSchema.extend({
  description: z.string().trim().max(descriptionMaxLength, API_ERROR_KEYS.projectDescriptionTooLong),
});

const target = z.string().trim();

/** The registration form. Targets of platforms that aren't chosen may hold anything. */
export const projectFormSchema = projectBasicsSchema
  .extend({
    platforms: z.array(z.enum(['WEB', 'ANDROID', 'IOS'])).min(1, 'desktopWorkspace.platformsRequired'),
    webUrl: target,
    androidPackage: target,
    iosBundleId: target,
    logo: projectLogoFileSchema.shape.file.nullable(),
  })
  .superRefine((values, context) => {
    for (const { platform, field } of PLATFORM_TARGET_FIELDS) {
      if (!values.platforms.includes(platform) || isTarget(field, values[field])) continue;
      context.addIssue({ code: 'custom', path: [field], message: PROJECT_TARGET_MESSAGE_KEYS[field] });
    }
  });
export type ProjectFormValues = z.infer<typeof projectFormSchema>;

function isTarget(field: keyof ExecutionTargets, text: string): boolean {
  return text !== '' && executionTargetsSchema.shape[field].safeParse(text).success;
}
