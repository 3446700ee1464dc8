import { z } from 'zod';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import { normalizeServerOrigin } from '../../../core/session/server-origin.ts';

/** Whose results an outbox holds. */
export const OutboxIdentity = z.strictObject({
  serverUrl: z.string().max(2048),
  userId: ScopeId,
  agentId: ScopeId,
});
export type OutboxIdentity = z.infer<typeof OutboxIdentity>;

/** Writes a server's address in its one form, so that an outbox is found again however the address was written. */
export function normalizeIdentity({ serverUrl, userId, agentId }: OutboxIdentity): OutboxIdentity {
  try {
    if (userId && agentId) return { serverUrl: normalizeServerOrigin(serverUrl), userId, agentId };
  } catch {}
  throw new Error('OUTBOX_IDENTITY_INVALID');
}

/** The text by which a file tells whose it is. */
export function identityKeyOf({ serverUrl, userId, agentId }: OutboxIdentity): string {
  return JSON.stringify([serverUrl, userId, agentId]);
}
