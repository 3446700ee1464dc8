import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import type {
  ImageUploadReply,
  ImageUploadRequest,
} from '../../../shared/contracts/channels/image-upload.ts';
import type { IosSigningScope } from '../../../shared/contracts/devices/ios-signing.ts';
import type { MobileSecretScope } from '../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import type { WebCredentialRequestScope } from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { AgentRequestHeaders } from '../http/fetch-api.ts';
import { type AccessGrant, bindTo, openAccess } from '../session/access/access-grant.ts';
import { iosSigningAccess } from '../session/access/ios-signing-access.ts';
import { mobileSecretAccess } from '../session/access/mobile-secret-access.ts';
import { webCredentialAccess } from '../session/access/web-credential-access.ts';
import { type AgentConnectionCode, issueAgentConnectionCode } from '../session/agent-connection-code.ts';
import type { BoundUserApi, BoundUserContext, BoundUserFactory } from '../session/bound-user-api.ts';
import { chooseServerOrigin, type OriginSources } from '../session/choose-server-origin.ts';
import type { EndedSession } from '../session/ended-session.ts';
import type { LocalIdentity } from '../session/local-identity.ts';
import { createRevokedCleanupClient, type RevokedCleanupClient } from '../session/revoked-cleanup-client.ts';
import { DesktopAuthClient } from './desktop-auth-client.ts';

type DesktopAuthOptions = OriginSources & {
  /** Opens an address in the system browser; a rejection fails the login. */
  openBrowser: (address: string) => Promise<void>;
};

/** Builds an engine's operations for one scope over the user's session. */
type ScopedFactory<Scope, Operations extends object> = (
  scope: Scope,
  context: BoundUserContext,
) => Operations;

/** The one way to the user's session and, through it, to the server. Engines bring their own factories. */
export class DesktopAuth {
  /** Runs when a session ends by itself, never for a logout. */
  onSessionInvalidated?: () => void;

  readonly #options: DesktopAuthOptions;
  #core: DesktopAuthClient | undefined;

  constructor(options: DesktopAuthOptions) {
    this.#options = options;
  }

  /** Made at the first use; an unusable `VOSTREL_SERVER_URL` makes every operation fail with its reason. */
  getCore(): DesktopAuthClient {
    this.#core ??= new DesktopAuthClient({
      store: this.#options.store,
      openBrowser: this.#options.openBrowser,
      chooseOrigin: () => chooseServerOrigin(this.#options),
      onSessionInvalidated: () => this.onSessionInvalidated?.(),
    });
    return this.#core;
  }

  getServerUrl(): string {
    return this.getCore().session.serverUrl;
  }

  /** Lives in memory until the next login stores it. */
  async setServerUrl(text: string): Promise<void> {
    this.getCore().session.setServerUrl(text);
  }

  /** The signed-in user, after asking the server. */
  async getSession(): Promise<DesktopSession | null> {
    return this.getCore().keeper.getSession();
  }

  /** The signed-in user, as the server has confirmed within the last minute. */
  async getRecentSession(): Promise<DesktopSession | null> {
    return this.getCore().keeper.getRecentSession();
  }

  /** The signed-in user as far as this computer knows. */
  getLocalIdentity(): LocalIdentity | null {
    return this.getCore().session.getLocalIdentity();
  }

  /** Names the login, as opposed to the account; another one follows each time the user signs in. */
  getSessionBinding(): string | null {
    return this.getCore().session.record?.nativeSessionBinding ?? null;
  }

  assertLoginPossible(): void {
    this.getCore().login.assertPossible();
  }

  async startLoginFlow(): Promise<DesktopSession> {
    return this.getCore().login.start();
  }

  cancelLogin(): void {
    this.getCore().login.cancel();
  }

  /** Runs what may be cut off when the session ends, so that the next user does not wait for a slow server. */
  async whileSignedIn<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    return this.getCore().session.transfers.run(work);
  }

  /** The user is signed out of this computer from now on; the server is told through the answer. */
  endSession(): EndedSession | null {
    return this.getCore().keeper.end();
  }

  /** The session is gone from this computer even when this fails because the server could not be told. */
  async logout(): Promise<void> {
    await this.endSession()?.revoke();
  }

  /** `onProgress` gets the whole text so far of an AI draft that is still being written. */
  async requestApi(request: ApiProxyRequest, onProgress?: (text: string) => void): Promise<ApiProxyReply> {
    return this.getCore().gateway.requestApi(request, onProgress);
  }

  cancelApiRequest(requestId: string): void {
    this.getCore().gateway.cancelApiRequest(requestId);
  }

  /** Every refusal is a reply. */
  async uploadFile(upload: ImageUploadRequest): Promise<ImageUploadReply> {
    return this.getCore().uploads.uploadFile(upload);
  }

  async issueAgentConnectionCode(projectIdScope: readonly string[]): Promise<AgentConnectionCode> {
    const { session, keeper } = this.getCore();
    return issueAgentConnectionCode(session, keeper, projectIdScope);
  }

  createDiscoveryUserStart<Start extends object>(
    projectId: string,
    signal: AbortSignal,
    createStart: ScopedFactory<string, Start>,
  ): BoundUserApi<Start> {
    return this.getCore().createBoundUserApi((context) => createStart(projectId, context), signal);
  }

  createDiscoveryUserControl<Control extends object>(
    run: { projectId: string; runId: string },
    signal: AbortSignal,
    createControl: ScopedFactory<typeof run, Control>,
  ): BoundUserApi<Control> {
    return this.getCore().createBoundUserApi((context) => createControl(run, context), signal);
  }

  /** With `recoveryIdentity`, a run that a crash interrupted goes on under the same login alone. */
  createWebRunUserControl<Control extends object>(
    projectId: string,
    agentHeaders: () => AgentRequestHeaders,
    signal: AbortSignal,
    createControl: ScopedFactory<string, Control>,
  ) {
    return this.getCore().createBoundUserApi(
      (context) => ({
        ...createControl(projectId, context),
        recoveryIdentity: Object.freeze({ sessionBinding: context.sessionBinding }),
      }),
      signal,
      agentHeaders,
    );
  }

  createWebCredentialAccess<Grant extends object>(
    scope: WebCredentialRequestScope,
    signal: AbortSignal,
    createAuthorizer: ScopedFactory<WebCredentialRequestScope, Grant>,
  ): BoundUserApi<Grant> {
    return openAccess(
      this.getCore().createBoundUserApi,
      webCredentialAccess(createAuthorizer),
      scope,
      signal,
    );
  }

  createMobileSecretAccess(scope: MobileSecretScope, signal: AbortSignal): BoundUserApi<AccessGrant> {
    return openAccess(this.getCore().createBoundUserApi, mobileSecretAccess, scope, signal);
  }

  createIosSigningAccess(scope: IosSigningScope, signal: AbortSignal): BoundUserApi<AccessGrant> {
    const { createBoundUserApi, keeper } = this.getCore();
    return openAccess(createBoundUserApi, iosSigningAccess(keeper), scope, signal);
  }

  createWorkerRunSummaryAccess<Reader extends object>(
    identity: LocalIdentity,
    signal: AbortSignal,
    createReader: BoundUserFactory<Reader>,
  ): BoundUserApi<Reader> {
    return bindTo(identity, this.getCore().createBoundUserApi, createReader, signal);
  }

  createRevokedAttemptCleanupAccess(
    identity: LocalIdentity,
    signal: AbortSignal,
  ): BoundUserApi<RevokedCleanupClient> {
    const { createBoundUserApi, keeper } = this.getCore();
    return bindTo(
      identity,
      createBoundUserApi,
      (context) => createRevokedCleanupClient(context, keeper),
      signal,
    );
  }
}
