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

/** Browsers copy an address with the slash that they do not show. */
const withoutSlash = (origin: string) => origin.replace(/^(\w+:\/\/[^/]+)\/$/, '$1');

export function environmentConfigOf({ name, kind, ...fields }: WebEnvironmentFields): WebEnvironmentConfig {
  const baseUrl = withoutSlash(fields.baseUrl.trim());
  const further = fields.origins
    .split(/\s+/)
    .filter((origin) => origin !== '')
    .map(withoutSlash);
  return { name, kind, baseUrl, allowedOrigins: [...new Set([baseUrl, ...further])] };
}

const isValid = (fields: WebEnvironmentFields) =>
  WebEnvironmentConfig.safeParse(environmentConfigOf(fields)).success;

export const WebEnvironmentFormSchema = Fields.refine((fields) => isValid({ ...fields, origins: '' }), {
  path: ['baseUrl'],
  abort: true,
}).refine(isValid, { path: ['origins'] });

export const environmentFieldsOf = (environment: WebEnvironment | undefined): WebEnvironmentFields => ({
  name: environment?.name ?? '',
  kind: environment?.kind ?? 'DEVELOPMENT',
  baseUrl: environment?.baseUrl ?? '',
  origins: (environment?.allowedOrigins ?? []).filter((origin) => origin !== environment?.baseUrl).join('\n'),
});
