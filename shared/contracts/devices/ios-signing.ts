import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { ScopeId } from '../primitives.ts';

/** With what WebDriverAgent is built and signed for a real iOS device. */
export const IosSigning = z.strictObject({
  teamId: z.string().regex(/^[A-Z0-9]{10}$/),
  wdaBundleId: z
    .string()
    .max(255)
    .regex(/^[A-Za-z0-9](?:[A-Za-z0-9-]*[A-Za-z0-9])?(?:\.[A-Za-z0-9](?:[A-Za-z0-9-]*[A-Za-z0-9])?)+$/),
});
export type IosSigning = z.infer<typeof IosSigning>;

/** The account whose signing settings are meant. */
export const IosSigningScope = z.strictObject({ serverUrl: HttpOrigin.max(500), userId: ScopeId });
export type IosSigningScope = z.infer<typeof IosSigningScope>;

export const IosSigningSaveRequest = z.strictObject({ scope: IosSigningScope, settings: IosSigning });
export type IosSigningSaveRequest = z.infer<typeof IosSigningSaveRequest>;

export const IosSigningErrorCode = z.enum([
  'INVALID_INPUT',
  'SESSION_CHANGED',
  'SERVICE_UNREACHABLE',
  'STORAGE_UNAVAILABLE',
  'FAILED',
]);
export type IosSigningErrorCode = z.infer<typeof IosSigningErrorCode>;

export const IosSigningReply = z.discriminatedUnion('ok', [
  z.strictObject({ ok: z.literal(true), settings: IosSigning.nullable() }),
  z.strictObject({ ok: z.literal(false), code: IosSigningErrorCode }),
]);
export type IosSigningReply = z.infer<typeof IosSigningReply>;
