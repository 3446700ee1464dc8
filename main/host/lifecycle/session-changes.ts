import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import { loginCancelled, sessionUnverified } from '../../../shared/contracts/channels/session-failures.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { settleAll, settleInTurn, tellFailure } from '../../core/cancellation/settle-all.ts';
import type { EndedSession } from '../../core/session/ended-session.ts';
import { normalizeServerOrigin } from '../../core/session/server-origin.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { VirtualDeviceSetupTask } from '../../devices/virtual-setup/virtual-device-setup-task.ts';
import type { WebCredentialIpcHandler } from '../../web-runs/credentials/web-credential-ipc-handler.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { DiscoveryIpcGuard } from '../services/discovery-ipc-guard.ts';
import { endUserRuns } from './stop-runs.ts';

type SessionChangesOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  auth: Pick<
    DesktopAuth,
    | 'getSession'
    | 'getServerUrl'
    | 'setServerUrl'
    | 'assertLoginPossible'
    | 'startLoginFlow'
    | 'cancelLogin'
    | 'endSession'
  >;
  webRunService: Pick<WebRunService, 'stop' | 'hasPending' | 'recover'>;
  webCredentialService: Pick<WebCredentialIpcHandler, 'clear'>;
  deviceBridge: Pick<DeviceBridge, 'onLogout'>;
  virtualDeviceSetup: Pick<VirtualDeviceSetupTask, 'cancel'>;
  desktopServices: Pick<DesktopServices, 'invalidateDiscovery' | 'disconnect'>;
  discoveryGuard: Pick<DiscoveryIpcGuard, 'resetSession'>;
  /** Tells the main window's page that the session is over. */
  notifyPage: () => void;
};

/**
 * Login, logout and change of the server. Before the session changes hands, whatever runs in the old user's
 * name is stopped and what he left on this computer is cleared.
 */
export class SessionChanges {
  readonly #options: SessionChangesOptions;

  constructor(options: SessionChangesOptions) {
    this.#options = options;
  }

  async login(): Promise<DesktopSession> {
    const { activity, auth, enqueue } = this.#options;
    if (activity.loginInProgress) throw new Error('LOGIN_REQUIRED');
    activity.loginInProgress = true;
    activity.loginCancelRequested = false;
    try {
      // The session may only have been out of reach until now; then there is nothing to change.
      const present = await auth.getSession().catch((cause) => {
        throw new Error(sessionUnverified, { cause });
      });
      if (present) return present;
      auth.assertLoginPossible();
      this.#beginChange();
      await enqueue(() => this.#clearFormerSession());
      if (activity.loginCancelRequested) throw new Error(loginCancelled);
      const session = await auth.startLoginFlow();
      this.#resumeCleanUp();
      return session;
    } finally {
      activity.loginInProgress = false;
    }
  }

  cancelLogin(): void {
    const { activity, auth } = this.#options;
    if (!activity.loginInProgress) return;
    activity.loginCancelRequested = true;
    auth.cancelLogin();
  }

  /**
   * Signs out at once. The next login waits until the user's work on this computer has ended, but not for the server.
   * What failed is told at the end.
   */
  async logout(): Promise<void> {
    const { auth, enqueue } = this.#options;
    this.#beginChange();
    const session = auth.endSession();
    const { credentials, runs } = await enqueue(() => this.#leaveComputer());
    const server = await settleInTurn(
      () => this.#giveUpAgent(session),
      () => session?.revoke(),
    );
    if (credentials.length > 0) throw new Error('WEB_CREDENTIAL_CLEANUP_FAILED');
    tellFailure([...server, ...runs]);
  }

  changeServer(address: string): Promise<void> {
    const { auth, enqueue } = this.#options;
    return enqueue(async () => {
      const origin = normalizeServerOrigin(address);
      if (origin === auth.getServerUrl()) return;
      if (await auth.getSession()) throw new Error('Log out before changing the server');
      await this.#clearCredentials();
      this.#beginChange();
      const failures = await endUserRuns(this.#options);
      const lostAgent = await settleAll(() => this.#giveUpAgent());
      await auth.setServerUrl(origin);
      tellFailure([...lostAgent, ...failures]);
    });
  }

  /** Cleans up after a session that ended by itself. Nobody waits for it, so failures are dropped. */
  afterInvalidation(): void {
    const { desktopServices, discoveryGuard, enqueue, notifyPage, webRunService } = this.#options;
    const { deviceBridge } = this.#options;
    void settleAll(
      () => this.#clearCredentials(),
      () => this.#beginChange(),
      () => discoveryGuard.resetSession(),
      () => desktopServices.invalidateDiscovery(),
      () => deviceBridge.onLogout(),
      notifyPage,
    );
    void enqueue(() =>
      settleInTurn(
        () => webRunService.stop(),
        () => desktopServices.disconnect(),
      ),
    );
  }

  /** Work that cannot be cancelled notices by the generation that its session is over. */
  #beginChange(): void {
    this.#options.activity.sessionGeneration += 1;
    void settleAll(() => this.#options.virtualDeviceSetup.cancel());
  }

  /** What could not be cleaned up after a web run is only tried again while somebody is signed in. */
  #resumeCleanUp(): void {
    const { webRunService } = this.#options;
    if (webRunService.hasPending()) void webRunService.recover().catch(() => {});
  }

  async #clearFormerSession(): Promise<void> {
    const { credentials } = await this.#leaveComputer();
    // The former user's secrets must be gone before the next one signs in; a run that cannot be ended may stay.
    tellFailure(credentials);
    // Without a session the agent cannot be revoked: the journal keeps it until its owner signs in again.
    await settleAll(() => this.#options.desktopServices.disconnect());
  }

  /** Ends and removes what the user leaves on this computer. Answers what stays. */
  async #leaveComputer() {
    const runs = endUserRuns(this.#options);
    const credentials = settleAll(() => this.#clearCredentials());
    return { runs: await runs, credentials: await credentials };
  }

  async #giveUpAgent(session?: EndedSession | null): Promise<void> {
    const agent = await this.#options.desktopServices.disconnect(session ?? undefined);
    if ('error' in agent) throw new Error(agent.error);
  }

  async #clearCredentials(): Promise<void> {
    await this.#options.webCredentialService.clear();
  }
}
