import { z } from 'zod';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import { sessionUnverified } from '../../../shared/contracts/channels/session-failures.ts';
import { timeLimit } from '../cancellation/cancellation.ts';
import { fetchApi, readData } from '../http/fetch-api.ts';
import { sendAgainWhenBroken } from '../http/send-again.ts';
import { EndedSession } from './ended-session.ts';
import type { LoginFlow } from './login-flow.ts';
import {
  type DesktopSessionRecord,
  DesktopSessionReply,
  isHalfOver,
  msUntilExpiry,
  sessionPath,
} from './session-record.ts';
import type { UserSession } from './user-session.ts';

const renewalLeadMs = 5 * 60_000;
const recentMs = 60_000;
const earlyRenewalPauseMs = 60 * 60_000;
/** How long a token that was renewed is still valid. */
const formerTokenMs = 60_000;

const VerifiedSession = z.object({ user: z.object({ id: z.string() }) });

/** Keeps the stored session in step with the server: verifies, renews and revokes it. */
export class SessionKeeper {
  readonly #session: UserSession;
  readonly #login: LoginFlow;
  #renewal: Promise<DesktopSession | null> | null = null;
  /** The login that the server has confirmed last. */
  #verified: DesktopSessionRecord | null = null;
  #verifiedAt = 0;
  #isEarlyRenewal = false;
  #renewedEarlyAt = Number.NEGATIVE_INFINITY;
  /** Tokens that a renewal brought for sessions which had ended meanwhile. */
  readonly #lateTokens = new WeakMap<DesktopSessionRecord, string>();

  constructor(session: UserSession, login: LoginFlow) {
    this.#session = session;
    this.#login = login;
  }

  /**
   * As `getSession`, but an answer of the last minute will do. For what only looks, again and again; whatever begins
   * something asks the server.
   */
  async getRecentSession(): Promise<DesktopSession | null> {
    const record = this.#session.requireRecord();
    const isRecent = record !== null && performance.now() - this.#verifiedAt < recentMs;
    const isVerified = isRecent && this.#verified !== null && this.#session.isCurrentLogin(this.#verified);
    return isVerified ? { ...record.session } : this.getSession();
  }

  async getSession(): Promise<DesktopSession | null> {
    const session = this.#session;
    const record = session.requireRecord();
    if (!record) return null;
    return session.transfers.run(async (signal) => {
      try {
        return await this.#verify(record, signal);
      } catch (error) {
        // Nobody waits for a slow server to hear of a session that is over.
        if (signal.aborted) return null;
        throw error;
      }
    });
  }

  async #verify(record: DesktopSessionRecord, signal: AbortSignal): Promise<DesktopSession | null> {
    const session = this.#session;
    const { response, record: asked } = await this.send(record, (token) =>
      fetchApi(session.serverUrl, sessionPath, { method: 'GET', token, signal }),
    );
    if (session.expireIfRefused(response.status, asked)) {
      await response.body?.cancel();
      return null;
    }
    const { data: reply } = VerifiedSession.safeParse(await readData(response));
    // An error page from somewhere on the way says nothing about the session.
    if (!response.ok || !reply) throw new Error(sessionUnverified);
    if (reply.user.id !== record.session.userId || !session.isCurrentLogin(record)) return null;
    this.#verified = record;
    this.#verifiedAt = performance.now();
    return { ...(session.record ?? record).session };
  }

  /** Renews the token. Whoever asks while a renewal runs gets its result. */
  refreshSession({ isEarly = false } = {}): Promise<DesktopSession | null> {
    if (this.#renewal) return this.#renewal;
    this.#isEarlyRenewal = isEarly;
    this.#renewal = this.#rotateSession(isEarly).finally(() => {
      this.#renewal = null;
      this.#isEarlyRenewal = false;
    });
    return this.#renewal;
  }

  /**
   * Sends a request with the token of `record`. If a renewal has replaced that meanwhile, the server may refuse it: then
   * the request goes out again with the new one. Answers with the record that was used last.
   */
  async send(record: DesktopSessionRecord, ask: (token: string) => Promise<Response>) {
    const response = await ask(record.token);
    if (response.ok) this.#renewEarly();
    if (response.status !== 401) return { response, record };
    await this.#renewal?.catch(() => {});
    const current = this.#session.record;
    const isRenewed = current && current !== record && this.#session.isCurrentLogin(record);
    if (!isRenewed) return { response, record };
    await response.body?.cancel();
    return { response: await ask(current.token), record: current };
  }

  /** The record for the next request, renewed in time; `null` when the user has to log in. */
  async freshRecord(): Promise<DesktopSessionRecord | null> {
    const { record } = this.#session;
    const isDue = record !== null && msUntilExpiry(record.session) < renewalLeadMs;
    // One that began early may be refused where this one is not.
    if (isDue && this.#isEarlyRenewal) await this.#renewal?.catch(() => {});
    if (isDue && this.#session.record === record && !(await this.refreshSession())) return null;
    return this.#session.record;
  }

  /** Ends the session on this computer at once. The server is told through the answer. */
  end(): EndedSession | null {
    const session = this.#session;
    const { record } = session;
    const renewal = this.#renewal;
    const leftover = session.forget();
    session.handles.abortAll();
    session.transfers.abortAll();
    this.#login.cancel();
    if (!record) return null;
    const findToken = async () => {
      await renewal?.catch(() => {});
      return this.#lateTokens.get(record) ?? record.token;
    };
    return new EndedSession(record, findToken, leftover);
  }

  /** A computer that sleeps through the last minutes of a token would find its user signed out. */
  #renewEarly(): void {
    const { record } = this.#session;
    const hasRested = Date.now() - this.#renewedEarlyAt >= earlyRenewalPauseMs;
    if (!record || !isHalfOver(record) || !hasRested || this.#renewal) return;
    this.#renewedEarlyAt = Date.now();
    this.refreshSession({ isEarly: true }).catch(() => {});
  }

  async #rotateSession(isEarly: boolean): Promise<DesktopSession | null> {
    const session = this.#session;
    const { record, generation } = session;
    if (!record) return null;
    const ask = () => fetchApi(session.serverUrl, sessionPath, { method: 'POST', token: record.token });
    // The server may have renewed the token although its reply was lost.
    const response = await ask().catch(() => sendAgainWhenBroken(timeLimit(formerTokenMs), ask));
    if (!response.ok) {
      await response.body?.cancel();
      // The server need not renew a token before its last minutes; that one goes on.
      if (!isEarly) session.expireIfRefused(response.status, record);
      return null;
    }
    const data = await readData(response);
    if (session.generation !== generation || session.record !== record) {
      const late = DesktopSessionReply.safeParse(data).data;
      if (late) this.#lateTokens.set(record, late.token);
      return null;
    }
    return session.accept(data, record.nativeSessionBinding);
  }
}
