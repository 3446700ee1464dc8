import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { agentRevocationPath, type EndedSession } from '../session/ended-session.ts';
import { isSameAccount, type LocalIdentity, sameIdentity } from '../session/local-identity.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { StoredAgentCredential } from './agent-credential.ts';
import { AgentFailure } from './agent-failure.ts';
import { AgentRecord, AgentRevocationJournal, type RevocationTarget } from './agent-revocation-journal.ts';
import type { AgentStores } from './agent-stores.ts';
import { readCurrentAccount, readRecentAccount } from './current-account.ts';

type Auth = Pick<DesktopAuth, 'getRecentSession' | 'getSession' | 'getServerUrl' | 'requestApi'>;

/**
 * What this computer knows of its agents: the credential of the one it is, and those that still have to be
 * revoked. A credential leaves the disk only after its agent stands in the journal.
 */
export class LocalAgent {
  readonly journal: AgentRevocationJournal;
  readonly #auth: Auth;
  readonly #store: SecureJsonStore;
  readonly #onCredentialLost: () => void;

  constructor(auth: Auth, { credentialStore, revocationStore }: AgentStores, onCredentialLost: () => void) {
    this.#onCredentialLost = onCredentialLost;
    this.#auth = auth;
    this.#store = credentialStore;
    this.journal = new AgentRevocationJournal(revocationStore);
  }

  /** The signed-in account, unless something keeps this computer from working with its agent. */
  async identify(): Promise<LocalIdentity> {
    if (!this.#store.available()) throw new AgentFailure('SECURE_STORAGE_UNAVAILABLE');
    const identity = await readRecentAccount(this.#auth);
    if (!identity) throw new AgentFailure('LOGIN_REQUIRED');
    this.#assertNothingPending(identity);
    return identity;
  }

  /** The account's credential. Any other that is stored is removed, and its agent noted for revocation. */
  load(identity: LocalIdentity): StoredAgentCredential | null {
    const record = this.#read();
    if (record === null) return null;
    const { data: credential } = StoredAgentCredential.safeParse(record);
    if (credential && isSameAccount(credential, identity)) return credential;
    this.#onCredentialLost();
    this.discard(record);
    return null;
  }

  /** `credential` is `null` only when this computer is certainly no agent of the account. */
  async open(): Promise<{ identity: LocalIdentity; credential: StoredAgentCredential | null }> {
    const identity = await this.identify();
    const credential = this.load(identity);
    if (!credential) this.#assertNothingPending(identity);
    return { identity, credential };
  }

  save(credential: StoredAgentCredential): void {
    try {
      this.#store.save(credential);
    } catch {
      throw new AgentFailure('LOCAL_STORAGE_FAILED', credential);
    }
  }

  /** Takes from the disk whatever credential is there, and answers the agent that is now to be revoked. */
  drop(): RevocationTarget | null {
    const record = this.#read();
    if (record) return this.discard(record);
    this.#clear();
    return null;
  }

  discard(record: AgentRecord): RevocationTarget {
    const target = this.journal.remember(record);
    this.#clear();
    return target;
  }

  /** Whether the agent is certainly revoked; otherwise it stays in the journal. */
  async revoke(target: RevocationTarget, session?: EndedSession): Promise<boolean> {
    const request = session ? session.revokeAgent(target.agentId) : this.#requestRevocation(target);
    // An agent that the server does not know any more needs no revocation.
    const isRevoked = await request.then(
      (reply) => reply?.status === 200 || reply?.status === 404,
      () => false,
    );
    if (isRevoked) this.journal.forget(target);
    return isRevoked;
  }

  #read(): AgentRecord | null {
    try {
      return this.#store.read(AgentRecord);
    } catch {
      throw new AgentFailure('LOCAL_STORAGE_FAILED');
    }
  }

  #clear(): void {
    try {
      this.#store.clear();
    } catch {
      throw new AgentFailure('LOCAL_STORAGE_FAILED');
    }
  }

  async #requestRevocation(target: RevocationTarget): Promise<{ status: number } | undefined> {
    const identity = await readCurrentAccount(this.#auth);
    if (!identity || !sameIdentity(target, identity)) return undefined;
    return this.#auth.requestApi({ path: agentRevocationPath(target.agentId), method: 'POST' });
  }

  #assertNothingPending(identity: LocalIdentity): void {
    const [target] = this.journal.forIdentity(identity);
    if (target) throw new AgentFailure('REVOCATION_UNCONFIRMED', target);
  }
}
