/*
 * Brings the local automation server from any state to running with the driver of one platform,
 * and installs or repairs only if the caller allows it. A call to ensure first looks for a running
 * server, then checks Node.js, then checks or installs the files and starts the server. One
 * preparation runs at a time, and one abort signal ends both the setup commands and the server.
 * Failures reach the caller as setup errors with a code, which also decides whether a repair is
 * tried.
 */
import { existsSync } from 'node:fs';
import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { thisComputer } from '../tools/sdk-folder.ts';
import { isAuditedDriverChain } from './audited-driver-chain.ts';
import { EngineDrivers } from './engine-drivers.ts';
import { engineEnvironment } from './engine-environment.ts';
import { type EngineFiles, locateEngineFiles } from './engine-files.ts';
import { EngineServer } from './engine-server.ts';
import { installAnew, wasInterrupted } from './installation-note.ts';
import { type CompanyNetwork, thisNetwork } from './registry-access.ts';
import { isSupportedNode, isSupportedNpm } from './runtime-versions.ts';
import { SetupCommands } from './setup-commands.ts';

type AutomationEngineOptions = {
  /** The folder that engine and drivers are installed in. */
  root: string;
  port: number;
  readHost?: typeof thisComputer;
  network?: CompanyNetwork;
};

type Preparation = { platform: MobilePlatform; allowInstall: boolean; done: Promise<void> };

/** Installs, repairs, starts and stops the local automation server. */
export class AutomationEngine {
  /**
   * Shared by the commands and the server. An abort cannot be taken back, which is why stop is
   * final.
   */
  readonly #stopped = new AbortController();
  readonly #readHost: typeof thisComputer;
  readonly #files: EngineFiles;
  readonly #commands: SetupCommands;
  readonly #drivers: EngineDrivers;
  readonly #server: EngineServer;
  /**
   * Set only while a preparation runs.
   */
  #preparation: Preparation | undefined;

  constructor({ root, port, readHost = thisComputer, network = thisNetwork }: AutomationEngineOptions) {
    const { signal } = this.#stopped;
    const files = locateEngineFiles(root);
    this.#readHost = readHost;
    this.#files = files;
    this.#commands = new SetupCommands({ files, readHost, network, signal });
    this.#drivers = new EngineDrivers(files, this.#commands);
    // A function, so that the server can read the host's environment when it needs it and not only
    // as it was at construction.
    const readEnvironment = () => engineEnvironment(files.driversHome, readHost());
    this.#server = new EngineServer({ port, readEnvironment, signal });
  }

  /** Whether this application started the running server, which then holds nothing from before. */
  get hasOwnServer(): boolean {
    return this.#server.isOwn;
  }

  /** Completes when the server runs with the platform's driver; equal calls share one preparation. */
  ensure(platform: MobilePlatform = 'android', allowInstall = true): Promise<void> {
    const running = this.#preparation;
    if (running) {
      // A call for the other platform, or with another permission, cannot share the result.
      // Joining a preparation that installs would ignore a caller's refusal to install.
      const isSame = running.platform === platform && running.allowInstall === allowInstall;
      return isSame ? running.done : Promise.reject(new AppiumSetupError('BUSY'));
    }
    // The callback of finally runs in a later microtask even if the preparation fails at once, so
    // the field is cleared after it has been set below. Failures clear it too, which lets the next
    // call try again.
    const done = this.#prepare(platform, allowInstall).finally(() => {
      this.#preparation = undefined;
    });
    this.#preparation = { platform, allowInstall, done };
    return done;
  }

  driverInstalled(platform: MobilePlatform): Promise<boolean> {
    return this.#drivers.driverInstalled(platform);
  }

  /** Whether all that the running server does to an Android device is known, so that it can be taken back. */
  async hasAuditedAndroidCleanupDriver(): Promise<boolean> {
    // Ownership comes first: a server started by somebody else may run from other files than those
    // whose versions are read here.
    return this.#server.isOwn && (await this.#server.isReady()) && (await isAuditedDriverChain(this.#files));
  }

  /** Final for this engine; later work needs a new one. */
  stop(): void {
    this.#stopped.abort();
  }

  async #prepare(platform: MobilePlatform, allowInstall: boolean): Promise<void> {
    if (platform === 'ios' && this.#readHost().platform !== 'darwin')
      throw new AppiumSetupError('PLATFORM_UNSUPPORTED', 'DRIVER');
    // A running server is left alone: either its driver is usable, or the caller is told to
    // restart. A failed driver check counts as not usable.
    if (allowInstall && (await this.#server.isReady())) {
      // A running server does not notice new drivers, and would break if its own files were replaced.
      if (await this.#drivers.isUsable(platform, 'install').catch(() => false)) return;
      throw new AppiumSetupError('ENGINE_RESTART_REQUIRED', 'START');
    }
    // Node.js is needed on both paths below, npm only for installing.
    await this.#checkRuntime('node', isSupportedNode, 'NODE_UNSUPPORTED');
    if (!allowInstall) {
      await this.#requireInstalled(platform);
      await this.#server.start(this.#files.entry);
      return;
    }
    const provide = async () => {
      await this.#install(platform);
      await this.#server.start(this.#files.entry);
    };
    // The entry file may exist while files behind it are gone, so the first round can skip the
    // installation and fail at the start. The engine is then installed anew without asking whether
    // it is there, and everything is tried once more. A second failure goes to the caller, so this
    // cannot loop.
    await provide().catch(async (error) => {
      if (!isDamaged(error)) throw error;
      await this.#installEngine();
      await provide();
    });
  }

  async #requireInstalled(platform: MobilePlatform): Promise<void> {
    if (!this.#isEngineInstalled()) throw new AppiumSetupError('INSTALL_REQUIRED', 'ENGINE');
    if (!(await this.#drivers.isUsable(platform, 'check')))
      throw new AppiumSetupError('INSTALL_REQUIRED', 'DRIVER');
  }

  async #install(platform: MobilePlatform): Promise<void> {
    await this.#checkRuntime('npm', isSupportedNpm, 'NPM_UNSUPPORTED');
    if (!this.#isEngineInstalled()) await this.#installEngine();
    await this.#drivers.provide(platform);
  }

  /**
   * An installation that broke off may already have written the entry file, so its existence alone
   * proves nothing.
   */
  #isEngineInstalled(): boolean {
    return existsSync(this.#files.entry) && !wasInterrupted(this.#files.root, this.#files.packages);
  }

  async #installEngine(): Promise<void> {
    const { packages, root } = this.#files;
    const step = { stage: 'ENGINE', failure: 'ENGINE_INSTALL_FAILED', downloads: true } as const;
    // Takes a release of major version 3, not necessarily the audited 3.9.0. With another one the
    // server still runs, but hasAuditedAndroidCleanupDriver answers false.
    const args = ['install', '--prefix', root, '--no-audit', '--no-fund', 'appium@3'];
    await installAnew(root, packages, step, () => this.#commands.run('npm', args, step));
  }

  async #checkRuntime(
    program: 'node' | 'npm',
    isSupported: (version: string) => boolean,
    failure: 'NODE_UNSUPPORTED' | 'NPM_UNSUPPORTED',
  ): Promise<void> {
    // The same code serves for a version that is too old and, as the step's failure, for a command
    // that fails in an unrecognised way.
    const step = { stage: 'RUNTIME', failure, timeoutMs: 10_000 } as const;
    const version = await this.#commands.run(program, ['--version'], step);
    if (!isSupported(version)) throw new AppiumSetupError(failure, 'RUNTIME');
  }
}

/** Something of the installation was lost after it had succeeded. */
const isDamaged = (error: unknown) => error instanceof AppiumSetupError && error.code === 'INSTALL_REQUIRED';
