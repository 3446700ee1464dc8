import { createHash, randomBytes } from 'node:crypto';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import {
  keychainUnavailable,
  loginCancelled,
  loginTimedOut,
} from '../../../shared/contracts/channels/session-failures.ts';
import { fetchApi, readData } from '../http/fetch-api.ts';
import { createLoginCallbackServer, listeningPort } from './login-callback.ts';
import type { UserSession } from './user-session.ts';

/** Signs the user in through the system browser, which brings back a one-time code (PKCE, RFC 7636). */
export class LoginFlow {
  readonly #session: UserSession;
  readonly #openBrowser: (address: string) => Promise<void>;
  readonly #timeoutMs: number;
  #pending: AbortController | null = null;

  constructor(session: UserSession, openBrowser: (address: string) => Promise<void>, timeoutMs = 5 * 60_000) {
    this.#session = session;
    this.#openBrowser = openBrowser;
    this.#timeoutMs = timeoutMs;
  }

  /** Fails when a login could not even begin now. */
  assertPossible(): void {
    if (this.#pending) throw new Error('Desktop login is already in progress');
    if (!this.#session.canBeStored) throw new Error(keychainUnavailable);
    if (this.#session.record) throw new Error('Log out before starting another login');
  }

  async start(): Promise<DesktopSession> {
    this.assertPossible();
    const login = new AbortController();
    this.#pending = login;
    const timer = setTimeout(() => login.abort(new Error(loginTimedOut)), this.#timeoutMs);
    try {
      return await this.#run(login);
    } finally {
      clearTimeout(timer);
      this.#pending = null;
    }
  }

  cancel(): void {
    this.#pending?.abort(new Error(loginCancelled));
  }

  async #run(login: AbortController): Promise<DesktopSession> {
    const { signal } = login;
    const { serverUrl, generation } = this.#session;
    const codeVerifier = randomBytes(32).toString('base64url');
    const codeChallenge = createHash('sha256').update(codeVerifier).digest('base64url');
    const state = randomBytes(24).toString('base64url');

    const outcome = Promise.withResolvers<DesktopSession>();
    signal.addEventListener('abort', () => outcome.reject(signal.reason));

    const exchangeCode = async (code: string, callbackPort: number) => {
      const response = await fetchApi(serverUrl, '/api/mobile-automation/auth/desktop-exchange', {
        method: 'POST',
        body: { code, codeVerifier, state, callbackPort },
        signal,
      });
      const data = await readData(response);
      if (!response.ok || signal.aborted || this.#session.generation !== generation) {
        throw new Error('Login code was not exchanged');
      }
      outcome.resolve(this.#session.accept(data));
    };

    const server = createLoginCallbackServer({
      state,
      resultPage: (result) => `${serverUrl}/desktop-auth?result=${result}`,
      onCode: (code, port) =>
        exchangeCode(code, port).catch((error) => {
          const isNotStored = ['EACCES', 'EPERM', 'EROFS'].includes(error.code);
          outcome.reject(isNotStored ? error : new Error('Desktop login failed or was cancelled'));
          throw error;
        }),
    });
    server.on('error', () => login.abort(new Error('Cannot open desktop login callback')));
    server.listen(0, '127.0.0.1', () => {
      if (signal.aborted) return;
      const query = new URLSearchParams({
        code_challenge: codeChallenge,
        state,
        callback_port: String(listeningPort(server)),
      });
      this.#openBrowser(`${serverUrl}/desktop-auth?${query}`).catch(() =>
        login.abort(new Error('DESKTOP_LOGIN_BROWSER_FAILED')),
      );
    });
    try {
      return await outcome.promise;
    } finally {
      server.close();
    }
  }
}
