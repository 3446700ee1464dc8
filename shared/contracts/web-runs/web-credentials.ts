import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { boundedText, ScopeId } from '../primitives.ts';

/** The QA account of one test environment. It is kept on this computer alone. */
export const WebCredentialValues = z.strictObject({
  username: boundedText(1024),
  password: boundedText(4096),
});
export type WebCredentialValues = z.infer<typeof WebCredentialValues>;

/** The environment that a screen shows; through the record the service checks the user's right to it. */
export const WebCredentialRequestScope = z.strictObject({
  serverUrl: HttpOrigin,
  userId: ScopeId,
  projectId: ScopeId,
  recordId: ScopeId,
  environmentId: ScopeId,
  expectedEnvironmentVersion: z.int().min(1),
});
export type WebCredentialRequestScope = z.infer<typeof WebCredentialRequestScope>;

export const WebCredentialSaveRequest = z.strictObject({
  scope: WebCredentialRequestScope,
  values: WebCredentialValues,
});
export type WebCredentialSaveRequest = z.infer<typeof WebCredentialSaveRequest>;

export const WebCredentialErrorKey = z.enum([
  'webCredentials.invalid',
  'webCredentials.failed',
  'webCredentials.accessDenied',
  'webCredentials.sessionChanged',
  'webCredentials.storageUnavailable',
  'webCredentials.busy',
]);
export type WebCredentialErrorKey = z.infer<typeof WebCredentialErrorKey>;

/** Tells which values are stored, never the values. */
export const WebCredentialReply = z.discriminatedUnion('ok', [
  z.strictObject({
    ok: z.literal(true),
    fields: z.union([z.tuple([]), z.tuple([z.literal('username'), z.literal('password')])]),
  }),
  z.strictObject({ ok: z.literal(false), messageKey: WebCredentialErrorKey }),
]);
export type WebCredentialReply = z.infer<typeof WebCredentialReply>;

export class WebCredentialError extends Error {
  override readonly name = 'WebCredentialError';
  readonly messageKey: WebCredentialErrorKey;

  constructor(messageKey: WebCredentialErrorKey, options?: ErrorOptions) {
    super(messageKey, options);
    this.messageKey = messageKey;
  }
}
