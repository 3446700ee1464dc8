import { z } from 'zod';
import { API_ERROR_KEYS } from '../errors/api-error-keys.ts';
import type { TestPlatform } from './milestone-records.ts';
import type { Project } from './project-records.ts';

const emptyOr = (rule: z.ZodType<string, string>) => z.string().trim().pipe(z.literal('').or(rule));

/** What a project is tested on, one target for each platform; an empty text means none. */
export const executionTargetsSchema = z.object({
  androidPackage: emptyOr(
    z
      .string()
      .max(200)
      .regex(/^[A-Za-z][A-Za-z0-9_]*(?:\.[A-Za-z][A-Za-z0-9_]*)+$/),
  ),
  iosBundleId: emptyOr(
    z
      .string()
      .max(200)
      .regex(/^[A-Za-z0-9-]+(?:\.[A-Za-z0-9-]+)*$/),
  ),
  webUrl: emptyOr(z.string().max(2048).refine(isPlainWebAddress)),
});
export type ExecutionTargets = z.infer<typeof executionTargetsSchema>;

function isPlainWebAddress(text: string): boolean {
  const url = URL.parse(text);
  return !!url && ['http:', 'https:'].includes(url.protocol) && !url.username && !url.password;
}

/** The order of the platforms in every form. */
export const PLATFORM_TARGET_FIELDS = [
  { platform: 'WEB', field: 'webUrl', placeholder: 'https://www.example.com' },
  { platform: 'ANDROID', field: 'androidPackage', placeholder: 'com.example.app' },
  { platform: 'IOS', field: 'iosBundleId', placeholder: 'com.example.app' },
] as const satisfies { platform: TestPlatform; field: keyof ExecutionTargets; placeholder: string }[];

export const PROJECT_TARGET_MESSAGE_KEYS = {
  webUrl: API_ERROR_KEYS.projectWebUrlInvalid,
  androidPackage: API_ERROR_KEYS.projectAndroidPackageInvalid,
  iosBundleId: API_ERROR_KEYS.projectIosBundleIdInvalid,
} as const;

/** What the project is tested on for a platform in any letter case; null when it has no target there. */
export function executionTargetFor(
  project: Partial<Pick<Project, keyof ExecutionTargets>>,
  platform: string,
): string | null {
  const target = PLATFORM_TARGET_FIELDS.find((candidate) => candidate.platform === platform.toUpperCase());
  return (target && project[target.field]?.trim()) || null;
}
