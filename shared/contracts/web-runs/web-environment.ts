import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { ScopeId } from '../primitives.ts';
import { isDistinct, rule } from '../record-rule.ts';

const environmentFields = {
  name: z.string().trim().min(1).max(120),
  kind: z.enum(['DEVELOPMENT', 'STAGING']),
  baseUrl: HttpOrigin,
  /** Where a run may go; nowhere else. */
  allowedOrigins: z.array(HttpOrigin).min(1).max(20),
};

const originsFit = ({ baseUrl, allowedOrigins }: { baseUrl: string; allowedOrigins: string[] }) =>
  isDistinct(allowedOrigins) && allowedOrigins.includes(baseUrl);

/** A test environment as the user edits it. */
export const WebEnvironmentConfig = z
  .strictObject(environmentFields)
  .check(rule(originsFit, 'Origins must be unique and include the base origin'));
export type WebEnvironmentConfig = z.infer<typeof WebEnvironmentConfig>;

/** A test environment as the service keeps it. */
export const WebEnvironment = z
  .strictObject({
    schemaVersion: z.literal(1),
    id: ScopeId,
    version: z.int().min(1),
    ...environmentFields,
  })
  .check(rule(originsFit, 'Invalid environment origins'));
export type WebEnvironment = z.infer<typeof WebEnvironment>;
