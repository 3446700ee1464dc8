import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { isSameAccount, type LocalIdentity } from '../session/local-identity.ts';
import { AgentFailure } from './agent-failure.ts';

type Session = Pick<DesktopAuth, 'getSession' | 'getServerUrl'>;

/** Whom the server confirms as signed in on this computer. */
export async function readCurrentAccount(auth: Session): Promise<LocalIdentity | null> {
  const session = await auth.getSession();
  return session && { userId: session.userId, serverUrl: auth.getServerUrl() };
}

/** Asked after every wait, so that nothing begun for one account ends up with another. */
export async function assertCurrentAccount(auth: Session, account: LocalIdentity): Promise<void> {
  if (!isSameAccount(await readCurrentAccount(auth), account)) throw new AgentFailure('ACCOUNT_CHANGED');
}
