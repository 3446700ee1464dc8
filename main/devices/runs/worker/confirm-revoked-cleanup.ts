import type { DesktopAuth } from '../../../core/auth/desktop-auth.ts';
import type { LocalIdentity } from '../../../core/session/local-identity.ts';
import type { RevokedCleanupClient } from '../../../core/session/revoked-cleanup-client.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';

const mostTries = 3;

type Auth = Pick<DesktopAuth, 'createRevokedAttemptCleanupAccess'>;

/** Tells the server in the user's name that the device of an attempt is free, when its agent may not. */
export async function confirmForUser(
  auth: Auth,
  account: LocalIdentity,
  { attemptId, agentId, projectId, runId, fencingToken }: LocalAttempt & { agentId: string },
  signal: AbortSignal,
): Promise<boolean> {
  const cleanup = { agentId, projectId, runId, fencingToken, sessionCleanupConfirmed: true } as const;
  return confirmRevokedCleanup(auth, account, [attemptId, cleanup], signal).catch(() => false);
}

async function confirmRevokedCleanup(
  auth: Auth,
  identity: LocalIdentity,
  cleanup: Parameters<RevokedCleanupClient['confirm']>,
  signal: AbortSignal,
): Promise<boolean> {
  const access = auth.createRevokedAttemptCleanupAccess(identity, signal);
  try {
    for (let tries = 0; tries < mostTries && !signal.aborted; tries += 1) {
      // A request that fails is sent again, as nobody knows what the server has recorded.
      const answer = await access.confirm(...cleanup).catch(() => undefined);
      if (answer !== undefined) return answer;
    }
    return false;
  } finally {
    access.dispose();
  }
}
