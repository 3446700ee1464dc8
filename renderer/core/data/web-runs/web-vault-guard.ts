import type { z } from 'zod';
import { WebCredentialRequestScope } from '../../../../shared/contracts/web-runs/web-credentials.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { withinSession } from '../../transport/within-session.ts';

/** Whose accounts and approvals this computer keeps. */
export const WebVaultIdentity = WebCredentialRequestScope.pick({ serverUrl: true, userId: true });
export type WebVaultIdentity = z.infer<typeof WebVaultIdentity>;

type VaultErrors<Key> = { Kind: new (messageKey: Key) => Error; failed: Key; sessionChanged: Key };

/** What both vaults have in common: whatever goes wrong in a call is thrown as the vault's own error. */
export function createVaultGuard<Key>({ Kind, failed, sessionChanged }: VaultErrors<Key>) {
  async function guard<Result>(run: () => Promise<Result>): Promise<Result> {
    try {
      return await withinSession(run, () => new Kind(sessionChanged));
    } catch (error) {
      throw error instanceof Kind ? error : new Kind(failed);
    }
  }

  const identity = () =>
    guard(async () => {
      const bridge = getDesktopBridge();
      const [session, serverUrl] = await Promise.all([bridge.getSession(), bridge.getServerUrl()]);
      const current = WebVaultIdentity.safeParse({ serverUrl, userId: session?.userId });
      if (!current.success) throw new Kind(sessionChanged);
      return current.data;
    });

  return { guard, identity };
}
