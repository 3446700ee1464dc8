import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { LiveWork } from '../cancellation/live-work.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import type { ServerOrigin } from './choose-server-origin.ts';
import type { LocalIdentity } from './local-identity.ts';
import { normalizeServerOrigin } from './server-origin.ts';
import { DesktopSessionRecord, DesktopSessionReply, msUntilExpiry } from './session-record.ts';

type UserSessionOptions = {
  store: SecureJsonStore;
  chooseOrigin: () => ServerOrigin;
  onSessionInvalidated: () => void;
};

/** The one session of this computer: its record on disk, its server, and all that lives and ends with it. */
export class UserSession {
  /** Handles that act for the user outside the pages. */
  readonly handles = new LiveWork();
  /** Requests and uploads of the pages. */
  readonly transfers = new LiveWork();
  /** Run after every login and every renewal. */
  readonly acceptedListeners = new Set<() => void>();
  /** Raised when a session ends: what was begun before it must not touch the next one. */
  generation = 0;

  readonly #store: SecureJsonStore;
  readonly #chooseOrigin: () => ServerOrigin;
  readonly #onSessionInvalidated: () => void;
  #origin: ServerOrigin;
  #record: DesktopSessionRecord | null = null;
  #isRestored = false;
  #isEndReported = false;

  constructor({ store, chooseOrigin, onSessionInvalidated }: UserSessionOptions) {
    this.#store = store;
    this.#chooseOrigin = chooseOrigin;
    this.#origin = chooseOrigin();
    this.#onSessionInvalidated = onSessionInvalidated;
  }

  get serverUrl(): string {
    return this.#origin.url;
  }

  /** The stored record, expired or not; read from disk when somebody first asks for it. */
  get record(): DesktopSessionRecord | null {
    this.#restore();
    return this.#record;
  }

  get canBeStored(): boolean {
    return this.#store.available();
  }

  /** The record of a session that still runs; one that has run out ends here. */
  requireRecord(): DesktopSessionRecord | null {
    const { record } = this;
    if (record && msUntilExpiry(record.session) > 0) return record;
    this.expireSession();
    return null;
  }

  /** Whether `record` belongs to the present login; renewing its token in the meantime changes nothing. */
  isCurrentLogin({ nativeSessionBinding, serverUrl, session }: DesktopSessionRecord): boolean {
    return (
      this.#record?.nativeSessionBinding === nativeSessionBinding &&
      this.#record.session.userId === session.userId &&
      this.serverUrl === serverUrl
    );
  }

  getLocalIdentity(): LocalIdentity | null {
    const { record } = this;
    if (!record || msUntilExpiry(record.session) <= 0) return null;
    return { serverUrl: this.serverUrl, userId: record.session.userId };
  }

  setServerUrl(text: string): void {
    const url = normalizeServerOrigin(text);
    if (url === this.serverUrl) return;
    if (this.record) throw new Error('Log out before changing the server');
    this.#origin = { url, isProvisional: false };
    this.generation += 1;
  }

  /** Takes over what the server answered to a login or, with the `binding` of its login, to a renewal. */
  accept(reply: unknown, binding?: string): DesktopSession {
    const { data } = DesktopSessionReply.safeParse(reply);
    if (!data || msUntilExpiry(data) <= 0) throw new Error('Invalid desktop session response');
    const { token, expiresAt, user } = data;
    const record: DesktopSessionRecord = {
      serverUrl: this.serverUrl,
      token,
      session: { userId: user.id, email: user.email, name: user.name, expiresAt },
      nativeSessionBinding: binding ?? randomUUID(),
      acceptedAt: new Date().toISOString(),
    };
    try {
      this.#store.save(record);
    } catch (error) {
      // A renewal has ended the old token. If the new one can't be stored, only the next start asks for a login.
      if (binding === undefined) throw error;
    }
    this.#record = record;
    this.#isRestored = true;
    this.#isEndReported = false;
    for (const listener of [...this.acceptedListeners]) listener();
    return { ...record.session };
  }

  /** Ends the session because the server or the clock says so, and reports it once. */
  expireSession(): void {
    // The keychain hides a session that may be valid: there is nothing to end yet.
    if (!this.#isRestored) return;
    this.forget();
    this.handles.abortAll(new DiscoveryContractError('SESSION_EXPIRED'));
    this.transfers.abortAll();
    if (this.#isEndReported) return;
    this.#isEndReported = true;
    this.#onSessionInvalidated();
  }

  /** A refused token ends the session only while it is still the one in use. */
  expireIfRefused(status: number, record: DesktopSessionRecord): boolean {
    const isRefused = status === 401 && this.#record === record;
    if (isRefused) this.expireSession();
    return isRefused;
  }

  /** Removes the session from memory and disk. Answers what keeps it on disk, if something does. */
  forget(): unknown {
    // Only a real session raises it: a login that is under way fails when the generation has changed.
    if (this.#record) this.generation += 1;
    this.#record = null;
    try {
      this.#store.clear();
      return undefined;
    } catch (error) {
      return error;
    }
  }

  #restore(): void {
    if (this.#isRestored) return;
    let value: unknown;
    try {
      value = this.#store.read(z.unknown());
    } catch {
      // The keychain may be locked: the next call looks again, and the file stays.
      return;
    }
    this.#isRestored = true;
    if (this.#origin.isProvisional) this.#origin = this.#chooseOrigin();

    const { data: record } = DesktopSessionRecord.safeParse(value);
    if (record?.serverUrl !== this.serverUrl || msUntilExpiry(record.session) <= 0) {
      this.expireSession();
      return;
    }
    this.#record = record;
    const isWhole = ['nativeSessionBinding', 'acceptedAt'].every((member) => member in (value as object));
    if (!isWhole) this.#store.save(record);
  }
}
