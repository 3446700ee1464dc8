import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { ErrorCodeText, Uuid } from '../primitives.ts';

/** One entry of the request log: a call or local step, as it began, ended or failed. */
export const DiscoveryDiagnostic = z.strictObject({
  id: Uuid,
  requestId: Uuid,
  parentRequestId: Uuid.optional(),
  recordedAt: DateTime,
  kind: z.enum(['REQUEST', 'RESPONSE', 'ERROR']),
  operation: z.enum(['START', 'ANSWER', 'STOP', 'RECOVER', 'EXPLORE', 'SERVER', 'APPIUM', 'STORAGE']),
  endpoint: z.string().regex(/^[A-Za-z0-9/:_. -]{0,180}$/),
  method: z.enum(['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'LOCAL']),
  status: z.int().min(100).max(599).optional(),
  durationMs: z.int().min(0).optional(),
  reason: z.enum(['HTTP', 'NETWORK', 'TIMEOUT', 'CANCELLED', 'LOCAL', 'PROTOCOL', 'NATIVE']).optional(),
  code: ErrorCodeText.optional(),
});
export type DiscoveryDiagnostic = z.infer<typeof DiscoveryDiagnostic>;
