import { openSecureStore, type SecureFolder, type SecureJsonStore } from '../storage/secure-json-store.ts';

export type AgentStores = { credentialStore: SecureJsonStore; revocationStore: SecureJsonStore };

export function openAgentStores(folder: SecureFolder): AgentStores {
  return {
    credentialStore: openSecureStore(folder, 'agent-session.enc'),
    revocationStore: openSecureStore(folder, 'agent-revocations.enc'),
  };
}
