import type { z } from 'zod';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { AgentRecord, JournalFile } from './agent-revocation-journal.ts';
import type { AgentStores } from './agent-stores.ts';

/**
 * Removes files that name no agent, as after a reset of the keychain: as long as they are there this computer can
 * neither be an agent nor stop being one. Behind a locked keychain they stay: they may name an agent to revoke.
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
