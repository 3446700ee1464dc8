import { z } from 'zod';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import { fetchApi, readData } from './fetch-api.ts';
import type { LoginFlow } from './login-flow.ts';
import { type DesktopSessionRecord, msUntilExpiry } from './session-record.ts';
import type { UserSession } from './user-session.ts';

const sessionPath = '/api/mobile-automation/auth/desktop-session';
const renewalLeadMs = 5 * 60_000;

const VerifiedSession = z.object({ user: z.object({ id: z.string() }) });

/** Keeps the stored session in step with the server: verifies, renews and revokes it. */
export class SessionKeeper {
  readonly #session: UserSession;
  readonly #login: LoginFlow;
  #renewal: Promise<DesktopSession | null> | null = null;

  constructor(session: UserSession, login: LoginFlow) {
    this.#session = session;
    this.#login = login;
  }

  async getSession(): Promise<DesktopSession | null> {
    const session = this.#session;
    const record = session.requireRecord();
    if (!record) return null;
    const response = await fetchApi(session.serverUrl, sessionPath, { method: 'GET', token: record.token });
    if (session.expireIfRefused(response.status, record)) {
      await response.body?.cancel();
      return null;
    }
    const { data: reply } = VerifiedSession.safeParse(await readData(response));
    // An error page from somewhere on the way says nothing about the session.
    if (!response.ok || !reply) throw new Error('Desktop session verification unavailable');
    if (reply.user.id !== record.session.userId || !session.isCurrentLogin(record)) return null;
    return { ...(session.record ?? record).session };
  }

  /** Renews the token. Whoever asks while a renewal runs gets its result. */
  refreshSession(): Promise<DesktopSession | null> {
    this.#renewal ??= this.#rotateSession().finally(() => {
      this.#renewal = null;
    });
    return this.#renewal;
  }

  /** The record for the next request, renewed in time; `null` when the user has to log in. */
  async freshRecord(): Promise<DesktopSessionRecord | null> {
    const { record } = this.#session;
    const isDue = record !== null && msUntilExpiry(record.session) < renewalLeadMs;
    if (isDue && !(await this.refreshSession())) return null;
    return this.#session.record;
  }

  /** The session is gone from this computer even when the server cannot be told. */
  async logout(): Promise<void> {
    const session = this.#session;
    session.isLoggingOut = true;
    try {
      session.handles.abortAll();
      await this.#renewal?.catch(() => {});
      session.transfers.abortAll();
      this.#login.cancel();
      const { record } = session;
      session.forget();
      if (!record) return;
      const response = await fetchApi(session.serverUrl, sessionPath, {
        method: 'DELETE',
        token: record.token,
      });
      await response.body?.cancel();
      if (!response.ok) throw new Error('Local session cleared; server revocation was not confirmed');
    } finally {
      session.isLoggingOut = false;
    }
  }

  async #rotateSession(): Promise<DesktopSession | null> {
    const session = this.#session;
    const { record, generation } = session;
    if (!record) return null;
    const response = await fetchApi(session.serverUrl, sessionPath, { method: 'POST', token: record.token });
    if (!response.ok) {
      await response.body?.cancel();
      session.expireIfRefused(response.status, record);
      return null;
    }
    const data = await readData(response);
    if (session.generation !== generation || session.record !== record) return null;
    return session.accept(data, record.nativeSessionBinding);
  }
}
