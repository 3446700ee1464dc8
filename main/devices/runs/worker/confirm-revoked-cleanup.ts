import type { DesktopAuth } from '../../../core/auth/desktop-auth.ts';
import type { LocalIdentity } from '../../../core/session/local-identity.ts';
import type { RevokedCleanupClient } from '../../../core/session/revoked-cleanup-client.ts';

const mostTries = 3;

/** Tells the server in the user's name that a device is free, after the agent was refused in the middle of a run. */
export async function confirmRevokedCleanup(
  auth: Pick<DesktopAuth, 'createRevokedAttemptCleanupAccess'>,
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
