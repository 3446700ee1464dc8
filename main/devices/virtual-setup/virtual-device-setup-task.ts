import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { thisComputer } from '../tools/sdk-folder.ts';
import { installEmulator } from './install-emulator.ts';
import { installSimulator } from './install-simulator.ts';
import { SetupFailure } from './setup-failure.ts';
import { SetupRun } from './setup-run.ts';
import type { SetupSteps } from './setup-steps.ts';

type VirtualDeviceSetupOptions = {
  /** Where the Android SDK's command-line tools and their index are distributed. */
  repository: string;
  readHost?: typeof thisComputer;
  architecture?: string;
};

const idle: VirtualDeviceSetupState = {
  phase: 'IDLE',
  platform: null,
  progress: null,
  license: null,
  licenseId: null,
  error: null,
};

/** Installs what a first emulator or simulator needs, one installation at a time. */
export class VirtualDeviceSetupTask {
  readonly #options: Required<VirtualDeviceSetupOptions>;
  #run: SetupRun | undefined;

  constructor({
    readHost = thisComputer,
    architecture = process.arch,
    repository,
  }: VirtualDeviceSetupOptions) {
    this.#options = { readHost, architecture, repository };
  }

  /** The state of the last installation stays until the next one begins. */
  get state(): VirtualDeviceSetupState {
    return this.#run?.state ?? idle;
  }

  get active(): boolean {
    return this.#run?.isActive === true;
  }

  start(platform: MobilePlatform): VirtualDeviceSetupState {
    if (this.active) throw new Error('BUSY');
    this.#run = new SetupRun(platform);
    void this.#run.complete((steps) => this.#install(platform, steps));
    return this.state;
  }

  answer(accepted: boolean, licenseId?: string): void {
    this.#run?.answer(accepted, licenseId);
  }

  cancel(): void {
    this.#run?.cancel();
  }

  async #install(platform: MobilePlatform, steps: SetupSteps): Promise<void> {
    const { architecture, readHost, repository } = this.#options;
    const host = readHost();
    if (host.platform === 'win32' || !['arm64', 'x64'].includes(architecture))
      throw new SetupFailure('UNSUPPORTED_HOST');
    if (platform === 'ios') await installSimulator(steps, host);
    else await installEmulator(steps, { host, architecture, repository });
  }
}
