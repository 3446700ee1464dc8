import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import { joinSignals } from '../cancellation/cancellation.ts';
import { apiRouteTimeoutMs } from '../http/api-route-timeout.ts';
import { type AgentRequestHeaders, fetchApi } from '../http/fetch-api.ts';
import type { LocalIdentity } from './local-identity.ts';
import { LoginBinding } from './login-binding.ts';
import type { SessionKeeper } from './session-keeper.ts';
import type { UserSession } from './user-session.ts';

/** What operations are built on that act for the signed-in user without ever seeing his token. */
export type BoundUserContext = {
  serverOrigin: string;
  /** Names this login on this computer, also after a restart. */
  sessionBinding: string;
  /** Fires when the caller cancels, the handle is disposed of or the login ends. */
  signal: AbortSignal;
  /** Fails with `SESSION_EXPIRED` once the login is no longer the one that the handle was made for. */
  assertIdentity: () => void;
  /** The caller reads or cancels the body. */
  exchange: (path: string, method: ApiMethod, body?: unknown, signal?: AbortSignal) => Promise<Response>;
};

type Handle = { signal: AbortSignal; dispose: () => void; identity: Readonly<LocalIdentity> };

export type BoundUserApi<Operations extends object> = Omit<Operations, keyof Handle> & Handle;

export type BoundUserFactory<Operations extends object> = (context: BoundUserContext) => Operations;

/** Lends the user's session to the factory's operations, until the login ends or the holder disposes of them. */
export function createBoundUserApi<Operations extends object>(
  session: UserSession,
  keeper: SessionKeeper,
  factory: BoundUserFactory<Operations>,
  callerSignal: AbortSignal,
  agentHeaders?: () => AgentRequestHeaders,
): BoundUserApi<Operations> {
  const login = new LoginBinding(session, callerSignal);
  const { identity, signal, assertIdentity, dispose } = login;

  const exchange: BoundUserContext['exchange'] = async (path, method, body, callSignal) => {
    assertIdentity();
    await keeper.freshRecord();
    assertIdentity();
    callSignal?.throwIfAborted();
    const { response, record } = await keeper.send(login.record, (token) =>
      fetchApi(identity.serverUrl, path, {
        method,
        body,
        token,
        signal: joinSignals(signal, callSignal),
        timeoutMs: apiRouteTimeoutMs(path, method),
        agent: agentHeaders?.(),
      }),
    );
    try {
      // A refusal of the token in use ends the session, which the identity check then reports.
      session.expireIfRefused(response.status, record);
      assertIdentity();
      callSignal?.throwIfAborted();
      return response;
    } catch (error) {
      await response.body?.cancel().catch(() => {});
      throw error;
    }
  };

  try {
    const operations = factory({
      serverOrigin: identity.serverUrl,
      sessionBinding: login.record.nativeSessionBinding,
      signal,
      assertIdentity,
      exchange,
    });
    return { ...operations, signal, dispose, identity };
  } catch (error) {
    dispose();
    throw error;
  }
}
