import type { z } from 'zod';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { AgentRecord, JournalFile } from './agent-revocation-journal.ts';
import type { AgentStores } from './agent-stores.ts';

/**
 * Removes agent files that nobody can read any more, as after a reset of the keychain: they would keep this computer
 * from registering and from disconnecting. While the keychain is locked they stay, as they may name an agent to revoke.
 * Answers whether there were any.
 */
export function removeLostAgent({ credentialStore, revocationStore }: AgentStores): boolean {
  const hadCredential = removeUnless(AgentRecord, credentialStore);
  return removeUnless(JournalFile, revocationStore) || hadCredential;
}

function removeUnless(form: z.ZodType, store: SecureJsonStore): boolean {
  const isLost = store.available() && store.hasValue() && !form.safeParse(store.load()).success;
  if (isLost) store.clear();
  return isLost;
}
