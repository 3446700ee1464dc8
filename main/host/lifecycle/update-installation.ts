import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { VirtualDeviceSetupTask } from '../../devices/virtual-setup/virtual-device-setup-task.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { UpdateManager } from '../updates/update-manager.ts';
import type { DiscardQuestion } from './discard-question.ts';
import type { Shutdown } from './shutdown.ts';

const retryMs = 5_000;

type UpdateInstallationOptions = {
  activity: HostActivity;
  deviceUse: Pick<DeviceUse, 'isRefused'>;
  discoveryController: Pick<DiscoveryController, 'isBusy'>;
  webRunService: Pick<WebRunService, 'hasPending'>;
  virtualDeviceSetup: Pick<VirtualDeviceSetupTask, 'active' | 'state'>;
  updateManager: Pick<UpdateManager, 'getStatus' | 'deferInstallation'>;
  discardQuestion: Pick<DiscardQuestion, 'mayDiscard'>;
  shutdown: Pick<Shutdown, 'beginQuit'>;
};

/** Installs a downloaded update as soon as nothing runs or is being written that it would interrupt. */
export class UpdateInstallation {
  readonly #options: UpdateInstallationOptions;

  constructor(options: UpdateInstallationOptions) {
    this.#options = options;
  }

  /** Installs at the user's wish. Answers whether the application now quits in order to install. */
  async tryInstallUpdate(): Promise<boolean> {
    const { discardQuestion } = this.#options;
    // A run may have begun while the question stood.
    const mayInstall = this.#canInstall() && (await discardQuestion.mayDiscard()) && this.#canInstall();
    if (mayInstall) this.#install();
    return mayInstall;
  }

  installWhenIdle(): void {
    const { activity } = this.#options;
    if (this.#canInstall() && !activity.hasOpenWork) this.#install();
    else if (!activity.isQuitting) setTimeout(() => this.installWhenIdle(), retryMs).unref();
  }

  /** While something runs, the update's status says that it waits. */
  #canInstall(): boolean {
    const { activity, updateManager } = this.#options;
    if (activity.isQuitting || updateManager.getStatus().status !== 'DOWNLOADED') return false;
    const isBusy = this.#isBusyForInstall();
    if (isBusy) updateManager.deferInstallation();
    return !isBusy;
  }

  #install(): void {
    const { activity, shutdown } = this.#options;
    activity.installPending = true;
    void shutdown.beginQuit();
  }

  #isBusyForInstall(): boolean {
    const { activity, deviceUse, discoveryController, virtualDeviceSetup, webRunService } = this.#options;
    return (
      activity.loginInProgress ||
      // A licence may wait for its answer for ever, and nothing is being installed meanwhile.
      (virtualDeviceSetup.active && virtualDeviceSetup.state.phase !== 'LICENSE') ||
      webRunService.hasPending() ||
      deviceUse.isRefused('exclusiveUse') ||
      // One that waits for the service holds no device any more, but its results are still to come.
      discoveryController.isBusy()
    );
  }
}
