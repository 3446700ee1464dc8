import { z } from 'zod';

const emptyOr = (rule: z.ZodType<string, string>) => z.string().trim().pipe(z.literal('').or(rule));

function isPlainWebAddress(text: string): boolean {
  const url = URL.parse(text);
  return !!url && ['http:', 'https:'].includes(url.protocol) && !url.username && !url.password;
}

export const AndroidPackage = z
  .string()
  .max(200)
  .regex(/^[A-Za-z][A-Za-z0-9_]*(?:\.[A-Za-z][A-Za-z0-9_]*)+$/);

export const IosBundleId = z
  .string()
  .max(200)
  .regex(/^[A-Za-z0-9-]+(?:\.[A-Za-z0-9-]+)*$/);

/** What a project is tested on, one target for each platform; an empty text means none. */
export const executionTargetsSchema = z.object({
  androidPackage: emptyOr(AndroidPackage),
  iosBundleId: emptyOr(IosBundleId),
  webUrl: emptyOr(z.string().max(2048).refine(isPlainWebAddress)),
});
export type ExecutionTargets = z.infer<typeof executionTargetsSchema>;

const fields = new Map<string, keyof ExecutionTargets>([
  ['ANDROID', 'androidPackage'],
  ['IOS', 'iosBundleId'],
  ['WEB', 'webUrl'],
]);

/** A project's target for a platform in any letter case; null when it has none there. */
export function executionTargetFor(
  project: { [Field in keyof ExecutionTargets]?: string | null | undefined },
  platform: string,
): string | null {
  const field = fields.get(platform.toUpperCase());
  return (field && project[field]?.trim()) || null;
}
