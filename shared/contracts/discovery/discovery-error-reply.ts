/*
 * Validates the body of an error answer, where the outer `code` is a number from a fixed list and
 * `error.code` a discovery code. `retryAfterMs` must be present even when it is null, while
 * `title`, `message` and `fieldErrors` may be left out.
 */
import { z } from 'zod';
import { DiscoveryErrorCode } from './discovery-codes.ts';

/** The body of every refusal by the service's discovery endpoints. */
export const DiscoveryErrorReply = z.strictObject({
  /** Repeats the HTTP status. */
  code: z.literal([400, 401, 403, 404, 409, 413, 422, 429, 500, 503, 504]),
  data: z.null(),
  messageKey: z.string(),
  error: z.strictObject({
    code: DiscoveryErrorCode,
    retryable: z.boolean(),
    nextAction: z.enum(['FIX_INPUT', 'RETRY', 'SELECT_MODEL', 'ASK_ADMIN', 'WAIT_USER', 'REOBSERVE', 'STOP']),
    correlationId: z.string(),
    retryAfterMs: z.int().nullable(),
  }),
  title: z.string().optional(),
  message: z.string().optional(),
  fieldErrors: z.record(z.string(), z.string()).optional(),
});
export type DiscoveryErrorReply = z.infer<typeof DiscoveryErrorReply>;
