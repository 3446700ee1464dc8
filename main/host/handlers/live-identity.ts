import { DiscoveryContractError } from '../../../shared/contracts/discovery-contract-error.ts';
import type { DesktopAuth } from '../session/desktop-auth.ts';
import type { LocalIdentity } from '../session/server-origin.ts';

type LiveIdentityOptions = {
  available: () => boolean;
  auth: Pick<DesktopAuth, 'getSession' | 'getServerUrl'>;
};

/** Who is signed in at this moment, as the server confirms it. */
export async function readLiveIdentity({ available, auth }: LiveIdentityOptions): Promise<LocalIdentity> {
  const expired = new DiscoveryContractError('SESSION_EXPIRED');
  if (!available()) throw expired;
  const serverUrl = auth.getServerUrl();
  const session = await auth.getSession();
  const isLive =
    available() &&
    auth.getServerUrl() === serverUrl &&
    session !== null &&
    Date.parse(session.expiresAt) > Date.now();
  if (!isLive) throw expired;
  return { serverUrl, userId: session.userId };
}

/** Exact, unlike the comparison with a stored identity, which may still name the former server. */
export function isSameIdentity(first: LocalIdentity | null, second: LocalIdentity): boolean {
  return first?.userId === second.userId && first.serverUrl === second.serverUrl;
}
