import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { isSameAccount, type LocalIdentity } from '../session/local-identity.ts';
import { AgentFailure } from './agent-failure.ts';

type Session = Pick<DesktopAuth, 'getSession' | 'getServerUrl'>;
type RecentSession = Pick<DesktopAuth, 'getRecentSession' | 'getServerUrl'>;

/** Whom the server confirms as signed in on this computer. */
export async function readCurrentAccount(auth: Session): Promise<LocalIdentity | null> {
  const session = await auth.getSession();
  return session && { userId: session.userId, serverUrl: auth.getServerUrl() };
}

/** As `readCurrentAccount`, for what is read again and again: the server is asked once a minute. */
export async function readRecentAccount(auth: RecentSession): Promise<LocalIdentity | null> {
  const session = await auth.getRecentSession();
  return session && { userId: session.userId, serverUrl: auth.getServerUrl() };
}

/** Asked after every wait, so that nothing begun for one account ends up with another. */
export async function assertCurrentAccount(auth: Session, account: LocalIdentity): Promise<void> {
  assertSame(await readCurrentAccount(auth), account);
}

export async function assertRecentAccount(auth: RecentSession, account: LocalIdentity): Promise<void> {
  assertSame(await readRecentAccount(auth), account);
}

function assertSame(current: LocalIdentity | null, account: LocalIdentity): void {
  if (!isSameAccount(current, account)) throw new AgentFailure('ACCOUNT_CHANGED');
}
