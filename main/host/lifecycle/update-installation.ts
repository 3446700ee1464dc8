import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { UpdateManager } from '../updates/update-manager.ts';
import type { Shutdown } from './shutdown.ts';

const retryMs = 5_000;

type UpdateInstallationOptions = {
  activity: HostActivity;
  deviceUse: Pick<DeviceUse, 'isRefused'>;
  webRunService: Pick<WebRunService, 'hasPending'>;
  updateManager: Pick<UpdateManager, 'getStatus' | 'deferInstallation'>;
  shutdown: Pick<Shutdown, 'beginQuit'>;
};

/** Installs a downloaded update as soon as nothing runs that it would interrupt. */
export class UpdateInstallation {
  readonly #options: UpdateInstallationOptions;

  constructor(options: UpdateInstallationOptions) {
    this.#options = options;
  }

  /** Whether the application now quits in order to install. */
  tryInstallUpdate(): boolean {
    const { activity, shutdown, updateManager } = this.#options;
    if (activity.isQuitting || updateManager.getStatus().status !== 'DOWNLOADED') return false;
    if (this.#isBusyForInstall()) {
      updateManager.deferInstallation();
      return false;
    }
    activity.installPending = true;
    void shutdown.beginQuit();
    return true;
  }

  installWhenIdle(): void {
    if (this.tryInstallUpdate() || this.#options.activity.isQuitting) return;
    setTimeout(() => this.installWhenIdle(), retryMs).unref();
  }

  #isBusyForInstall(): boolean {
    const { activity, deviceUse, webRunService } = this.#options;
    return activity.loginInProgress || webRunService.hasPending() || deviceUse.isRefused('exclusiveUse');
  }
}
