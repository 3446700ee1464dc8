/*
 * Defines the messages that set, delete and list the mobile secrets of one project in one account.
 * Both requests name the scope and the secret, but only the setting one carries a value. `ok`
 * tells the replies apart: either a list of names or a message key, so no reply has a field for a
 * value.
 */
import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { boundedText, ScopeId } from '../primitives.ts';

/** The project of an account whose secrets are meant. */
export const MobileSecretScope = z.strictObject({
  serverUrl: HttpOrigin.max(500),
  userId: ScopeId,
  projectId: ScopeId,
});
export type MobileSecretScope = z.infer<typeof MobileSecretScope>;

/** The name by which scenarios refer to a secret. */
export const MobileSecretName = z.string().regex(/^[A-Za-z0-9_.-]{1,128}$/);

/**
 * An empty value is refused, as is one above 4096 UTF-16 code units.
 */
export const MobileSecretRequest = z.strictObject({
  scope: MobileSecretScope,
  name: MobileSecretName,
  value: boundedText(4096),
});
export type MobileSecretRequest = z.infer<typeof MobileSecretRequest>;

/**
 * Stays as strict as the request that it derives from: a deletion that still carries `value` is
 * refused, not stripped.
 */
export const MobileSecretDeleteRequest = MobileSecretRequest.omit({ value: true });
export type MobileSecretDeleteRequest = z.infer<typeof MobileSecretDeleteRequest>;

export const MobileSecretErrorKey = z.enum([
  'desktopSecrets.invalid',
  'desktopSecrets.storageUnavailable',
  'desktopSecrets.duplicate',
  'desktopSecrets.limit',
  'desktopSecrets.missing',
  'desktopSecrets.sessionChanged',
  'desktopSecrets.accessDenied',
  'desktopSecrets.failed',
  'desktopSecrets.offline',
  'desktopSecrets.restartRequired',
]);
export type MobileSecretErrorKey = z.infer<typeof MobileSecretErrorKey>;

/** Tells the secrets' names, never their values. */
export const MobileSecretReply = z.discriminatedUnion('ok', [
  z.strictObject({ ok: z.literal(true), names: z.array(MobileSecretName).max(100) }),
  z.strictObject({ ok: z.literal(false), messageKey: MobileSecretErrorKey }),
]);
export type MobileSecretReply = z.infer<typeof MobileSecretReply>;
