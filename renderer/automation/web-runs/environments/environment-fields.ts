import { z } from 'zod';
import {
  type WebEnvironment,
  WebEnvironmentConfig,
} from '../../../../shared/contracts/web-runs/web-environment.ts';

const Fields = z.object({
  name: WebEnvironmentConfig.shape.name,
  kind: WebEnvironmentConfig.shape.kind,
  baseUrl: z.string(),
  /** Further origins that a run may reach, separated by white space. */
  origins: z.string(),
});
export type WebEnvironmentFields = z.infer<typeof Fields>;

export function environmentConfigOf({ name, kind, ...fields }: WebEnvironmentFields): WebEnvironmentConfig {
  const baseUrl = fields.baseUrl.trim();
  const further = fields.origins.split(/\s+/).filter((origin) => origin !== '');
  return { name, kind, baseUrl, allowedOrigins: [...new Set([baseUrl, ...further])] };
}

/** An error in any of the origins is shown at the base origin. */
export const WebEnvironmentFormSchema = Fields.refine(
  (fields) => WebEnvironmentConfig.safeParse(environmentConfigOf(fields)).success,
  { path: ['baseUrl'] },
);

export const environmentFieldsOf = (environment: WebEnvironment | undefined): WebEnvironmentFields => ({
  name: environment?.name ?? '',
  kind: environment?.kind ?? 'DEVELOPMENT',
  baseUrl: environment?.baseUrl ?? '',
  origins: (environment?.allowedOrigins ?? []).filter((origin) => origin !== environment?.baseUrl).join('\n'),
});
