import type { AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import type { DiscoveryIpcGuard } from '../handlers/discovery-ipc-guard.ts';
import type { DeviceBridge, VirtualDeviceSetup } from '../ports/device-ports.ts';
import type { WebCredentialService, WebRunService } from '../ports/web-run-ports.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { DesktopAuth } from '../session/desktop-auth.ts';
import { normalizeServerOrigin } from '../session/server-origin.ts';
import type { HostActivity } from './host-activity.ts';
import type { EnqueueOperation } from './operation-queue.ts';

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
    | 'logout'
  >;
  webRunService: Pick<WebRunService, 'stop'>;
  webCredentialService: Pick<WebCredentialService, 'clear'>;
  deviceBridge: Pick<DeviceBridge, 'onLogout'>;
  virtualDeviceSetup: Pick<VirtualDeviceSetup, 'cancel'>;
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
      // A session that could not be read or verified so far may be there by now; then nobody leaves.
      const present = await auth.getSession();
      if (present) return present;
      auth.assertLoginPossible();
      this.#beginChange();
      await enqueue(() => this.#clearFormerSession());
      if (activity.loginCancelRequested) throw new Error('DESKTOP_LOGIN_CANCELLED');
      return await auth.startLoginFlow();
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

  /** Signs out whatever else fails on the way; what failed is told afterwards. */
  logout(): Promise<void> {
    const { auth, desktopServices, enqueue } = this.#options;
    return enqueue(async () => {
      this.#beginChange();
      const [runs, credentials] = await Promise.allSettled([this.#stopRuns(), this.#clearCredentials()]);
      const [agent] = await Promise.allSettled([desktopServices.disconnect()]);
      await auth.logout();
      if (credentials.status === 'rejected') throw new Error('WEB_CREDENTIAL_CLEANUP_FAILED');
      if (agent.status === 'rejected') throw agent.reason;
      failOnError(agent.value);
      if (runs.status === 'rejected') throw runs.reason;
    });
  }

  changeServer(address: string): Promise<void> {
    const { auth, desktopServices, enqueue } = this.#options;
    return enqueue(async () => {
      const origin = normalizeServerOrigin(address);
      if (origin === auth.getServerUrl()) return;
      if (await auth.getSession()) throw new Error('Log out before changing the server');
      await this.#clearCredentials();
      this.#beginChange();
      await this.#stopRuns();
      const agent = await desktopServices.disconnect();
      await auth.setServerUrl(origin);
      failOnError(agent);
    });
  }

  /** Cleans up after a session that ended by itself; nobody waits for it, so its failures end here. */
  afterInvalidation(): void {
    const { desktopServices, discoveryGuard, enqueue, notifyPage, webRunService } = this.#options;
    void this.#clearCredentials().catch(() => {});
    this.#beginChange();
    discoveryGuard.resetSession();
    desktopServices.invalidateDiscovery();
    this.#options.deviceBridge.onLogout();
    notifyPage();
    void enqueue(async () => {
      await webRunService.stop().catch(() => {});
      await desktopServices.disconnect();
    }).catch(() => {});
  }

  #beginChange(): void {
    this.#options.activity.sessionGeneration += 1;
    this.#options.virtualDeviceSetup.cancel();
  }

  async #clearFormerSession(): Promise<void> {
    const [runs, credentials] = await Promise.allSettled([this.#stopRuns(), this.#clearCredentials()]);
    if (credentials.status === 'rejected') throw credentials.reason;
    if (runs.status === 'rejected') throw runs.reason;
    // Without a session no agent can be revoked: it stays noted until its owner is back.
    await this.#options.desktopServices.disconnect();
  }

  async #stopRuns(): Promise<void> {
    const webRun = this.#options.webRunService.stop();
    this.#options.deviceBridge.onLogout();
    await webRun;
  }

  async #clearCredentials(): Promise<void> {
    await this.#options.webCredentialService.clear();
  }
}

function failOnError(agent: AgentState): void {
  if ('error' in agent) throw new Error(agent.error);
}
