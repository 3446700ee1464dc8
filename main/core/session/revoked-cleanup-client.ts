import { z } from 'zod';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { ScopeId } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import { raceAbort } from '../cancellation/race-abort.ts';
import { readBounded } from '../http/read-bounded.ts';
import type { BoundUserContext } from './bound-user-api.ts';
import type { SessionKeeper } from './session-keeper.ts';

const maxReceiptBytes = 4096;
const receiptTimeoutMs = 2000;

const CleanupConfirmation = z.strictObject({
  agentId: ScopeId,
  projectId: ScopeId,
  runId: ScopeId,
  fencingToken: z.int().positive(),
  sessionCleanupConfirmed: z.literal(true),
});
type CleanupConfirmation = z.infer<typeof CleanupConfirmation>;

const CleanupReceipt = z.strictObject({
  attemptId: ScopeId,
  agentId: ScopeId,
  projectId: ScopeId,
  runId: ScopeId,
  fencingToken: z.int().positive(),
  cleanupRecorded: z.literal(true),
  deviceReleased: z.boolean(),
  cleanupConfirmedAt: DateTime,
});
const ReceiptReply = z.object({ data: CleanupReceipt });

export type RevokedCleanupClient = {
  /** True only when the server has recorded exactly this clean-up. */
  confirm: (attemptId: string, request: CleanupConfirmation) => Promise<boolean>;
};

/** Tells the server, in the user's name, that a device is clean although its agent may no longer speak. */
export function createRevokedCleanupClient(
  context: BoundUserContext,
  keeper: Pick<SessionKeeper, 'getSession'>,
): RevokedCleanupClient {
  return {
    async confirm(attemptId, request) {
      if (!(await keeper.getSession())) throw new Error('SESSION_CHANGED');
      if (!ScopeId.safeParse(attemptId).success) return false;
      const confirmation = CleanupConfirmation.parse(request);
      const path = `/api/mobile-automation/attempts/${attemptId}/revoked-cleanup`;
      const response = await context.exchange(path, 'POST', confirmation, context.signal);
      if (response.status !== 200) {
        await response.body?.cancel();
        if (response.status >= 500) throw new Error('CLEANUP_RECEIPT_UNAVAILABLE');
        return false;
      }
      const { data: reply } = ReceiptReply.safeParse(await readCleanupReceipt(response, context.signal));
      context.assertIdentity();
      return (
        reply?.data.attemptId === attemptId &&
        reply.data.agentId === confirmation.agentId &&
        reply.data.projectId === confirmation.projectId &&
        reply.data.runId === confirmation.runId &&
        reply.data.fencingToken === confirmation.fencingToken
      );
    },
  };
}

/** A receipt from a cache would prove an earlier clean-up. */
async function readCleanupReceipt({ headers, body }: Response, signal: AbortSignal): Promise<unknown> {
  const invalid = () => new Error('CLEANUP_RECEIPT_INVALID');
  if (!body || !headers.get('cache-control')?.includes('no-store')) {
    await body?.cancel();
    throw invalid();
  }
  const bytes = await raceAbort(joinSignals(signal, timeLimit(receiptTimeoutMs)), () =>
    readBounded(body, maxReceiptBytes, invalid),
  );
  return JSON.parse(bytes.toString());
}
