/*
 * Wires one user session to the login, the keeper that works with both, the API gateway and the
 * page uploads. All of them share the same `UserSession` object, so a change of its state reaches
 * each part.
 */
import { ApiGateway } from '../gateway/api-gateway.ts';
import { PageUploads } from '../gateway/page-uploads.ts';
import type { BindUser } from '../session/access/access-grant.ts';
import { createBoundUserApi } from '../session/bound-user-api.ts';
import type { ServerOrigin } from '../session/choose-server-origin.ts';
import { LoginFlow } from '../session/login-flow.ts';
import { SessionKeeper } from '../session/session-keeper.ts';
import { UserSession } from '../session/user-session.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';

type DesktopAuthClientOptions = {
  store: SecureJsonStore;
  openBrowser: (address: string) => Promise<void>;
  chooseOrigin: () => ServerOrigin;
  onSessionInvalidated: () => void;
};

/** The user's session and everything that works on it, each part made once. */
export class DesktopAuthClient {
  readonly session: UserSession;
  readonly login: LoginFlow;
  readonly keeper: SessionKeeper;
  readonly gateway: ApiGateway;
  readonly uploads: PageUploads;

  /**
   * The order matters, as each part is handed those made before it: the keeper needs the login,
   * the gateway the keeper, and the uploads the gateway.
   */
  constructor(options: DesktopAuthClientOptions) {
    this.session = new UserSession(options);
    this.login = new LoginFlow(this.session, options.openBrowser);
    this.keeper = new SessionKeeper(this.session, this.login);
    this.gateway = new ApiGateway(this.session, this.keeper);
    this.uploads = new PageUploads(this.session, this.gateway);
  }

  /**
   * An arrow function keeps its `this` when `DesktopAuth` takes it out of the object and passes it
   * on alone.
   */
  readonly createBoundUserApi: BindUser = (factory, signal, agentHeaders) =>
    createBoundUserApi(this.session, this.keeper, factory, signal, agentHeaders);
}
