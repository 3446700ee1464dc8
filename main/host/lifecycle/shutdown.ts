import type { HostActivity } from '../../core/activity/host-activity.ts';
import { settleAll } from '../../core/cancellation/settle-all.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { AutomationEngine } from '../../devices/engine/automation-engine.ts';
import type { VirtualDeviceSetupTask } from '../../devices/virtual-setup/virtual-device-setup-task.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { UpdateManager } from '../updates/update-manager.ts';
import type { DiscardQuestion } from './discard-question.ts';
import { QuitCoordinator } from './quit-coordinator.ts';

type ShutdownOptions = {
  activity: HostActivity;
  discardQuestion: Pick<DiscardQuestion, 'mayDiscard' | 'takeBack'>;
  virtualDeviceSetup: Pick<VirtualDeviceSetupTask, 'cancel'>;
  webRunService: Pick<WebRunService, 'stop'>;
  desktopServices: Pick<DesktopServices, 'stopExecution'>;
  deviceBridge: Pick<DeviceBridge, 'stopRunner'>;
  currentEngine: () => Pick<AutomationEngine, 'stop'>;
  updateManager: Pick<UpdateManager, 'installUpdate'>;
  /** Asks the desktop shell to end the application. */
  quitShell: () => void;
};

/** Ends the application: what runs is stopped first, then a waiting update is installed. */
export class Shutdown {
  readonly #options: ShutdownOptions;
  #coordinator: QuitCoordinator;

  constructor(options: ShutdownOptions) {
    this.#options = options;
    this.#coordinator = this.#createCoordinator();
  }

  get canQuit(): boolean {
    return this.#coordinator.canQuit;
  }

  /** Quits because the user wants it, unless they would rather keep what isn't saved. */
  async askAndQuit(): Promise<void> {
    if (await this.#options.discardQuestion.mayDiscard()) await this.beginQuit();
  }

  /** Quits without asking. */
  beginQuit(): Promise<void> {
    this.#options.activity.isQuitting = true;
    this.#options.discardQuestion.takeBack();
    return this.#coordinator.requestQuit();
  }

  /** After an update that could not be installed, the application works on and can be quit again. */
  abandon(): void {
    this.#options.activity.isQuitting = false;
    this.#options.activity.installPending = false;
    this.#coordinator = this.#createCoordinator();
  }

  #createCoordinator(): QuitCoordinator {
    return new QuitCoordinator(
      () => this.#stopRuns(),
      () => this.#quit(),
    );
  }

  #stopRuns(): Promise<unknown> {
    const { activity, deviceBridge, desktopServices, virtualDeviceSetup, webRunService } = this.#options;
    // A final stop refuses all later work, which must stay possible in case the installation fails.
    const stop = { shutdown: !activity.installPending };
    return settleAll(
      () => webRunService.stop(stop),
      () => desktopServices.stopExecution(stop),
      () => deviceBridge.stopRunner(),
      () => virtualDeviceSetup.cancel(),
    );
  }

  #quit(): void {
    const { activity, currentEngine, quitShell, updateManager } = this.#options;
    void settleAll(() => currentEngine().stop());
    if (activity.installPending && updateManager.installUpdate()) return;
    quitShell();
  }
}
