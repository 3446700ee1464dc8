import { existsSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { driverNames, type EngineFiles } from './engine-files.ts';
import { installAnew, wasInterrupted } from './installation-note.ts';
import type { SetupCommands, SetupStep } from './setup-commands.ts';

const InstalledDrivers = z.record(
  z.string(),
  z.object({ version: z.unknown() }).catch({ version: undefined }),
);
type InstalledDrivers = z.infer<typeof InstalledDrivers>;

const semanticVersion = /^\d+\.\d+\.\d+(-[A-Za-z0-9.-]+)?$/;
const loadModule = 'require(process.argv[1]); process.exit()';

/** Whether a driver is only checked or is to be installed, which decides the code of a failure. */
type Purpose = 'check' | 'install';
const steps: Record<Purpose, SetupStep> = {
  check: { stage: 'DRIVER', failure: 'DRIVER_CHECK_FAILED', timeoutMs: 30_000 },
  install: { stage: 'DRIVER', failure: 'DRIVER_INSTALL_FAILED', timeoutMs: 30_000 },
};
const installation: SetupStep = { stage: 'DRIVER', failure: 'DRIVER_INSTALL_FAILED', downloads: true };

/** The drivers through which the automation server reaches each platform. */
export class EngineDrivers {
  readonly #files: EngineFiles;
  readonly #commands: SetupCommands;
  /** For each driver that has loaded, when its program was last changed. */
  readonly #proven = new Map<MobilePlatform, number>();

  constructor(files: EngineFiles, commands: SetupCommands) {
    this.#files = files;
    this.#commands = commands;
  }

  /**
   * Whether the driver can be used. Pages ask this every few seconds, and trying it costs seconds of work: one that
   * loaded is not tried again until its program changes.
   */
  async driverInstalled(platform: MobilePlatform): Promise<boolean> {
    try {
      const program = await this.#findProgram(platform);
      if (!program) return false;
      const { mtimeMs } = await stat(program);
      if (this.#proven.get(platform) === mtimeMs) return true;
      const isUsable = await this.isUsable(platform, 'install');
      if (isUsable) this.#proven.set(platform, mtimeMs);
      return isUsable;
    } catch {
      return false;
    }
  }

  /** Whether the server knows the driver and the driver loads. */
  async isUsable(platform: MobilePlatform, purpose: Purpose): Promise<boolean> {
    const [installed, loads] = await Promise.all([
      this.#installedDrivers(purpose),
      this.#driverLoadable(platform, purpose),
    ]);
    return driverNames[platform] in installed && loads;
  }

  /** Installs the driver, or repairs one that does not load. */
  async provide(platform: MobilePlatform): Promise<void> {
    const name = driverNames[platform];
    const listed = (await this.#installedDrivers('install'))[name];
    if (!listed) {
      await this.#install(platform, () =>
        this.#commands.run('node', [this.#files.entry, 'driver', 'install', name], installation),
      );
    } else if (!(await this.#driverLoadable(platform, 'install'))) {
      await this.#repair(platform, listed.version);
    } else return;
    if (!(await this.isUsable(platform, 'install'))) throw installFailed();
  }

  async #repair(platform: MobilePlatform, version: unknown): Promise<void> {
    if (typeof version !== 'string' || !semanticVersion.test(version)) throw installFailed();
    const { driversHome } = this.#files;
    const driver = `appium-${driverNames[platform]}-driver@${version}`;
    const options = ['--include=dev', '--save-dev', driver, '--no-audit', '--no-fund'];
    await this.#install(platform, () =>
      this.#commands.run('npm', ['install', '--prefix', driversHome, ...options], installation),
    );
  }

  async #install(platform: MobilePlatform, run: () => Promise<unknown>): Promise<void> {
    await installAnew(this.#files.root, this.#files.driverFolder(platform), installation, run);
  }

  async #installedDrivers(purpose: Purpose): Promise<InstalledDrivers> {
    if (!existsSync(this.#files.entry)) return {};
    const args = [this.#files.entry, 'driver', 'list', '--installed', '--json'];
    const output = await this.#commands.run('node', args, steps[purpose]);
    try {
      return InstalledDrivers.parse(JSON.parse(output));
    } catch (cause) {
      throw new AppiumSetupError(steps[purpose].failure, 'DRIVER', { cause });
    }
  }

  async #driverLoadable(platform: MobilePlatform, purpose: Purpose): Promise<boolean> {
    try {
      if (!(await this.#findProgram(platform))) return false;
      const folder = this.#files.driverFolder(platform);
      await this.#commands.run('node', ['-e', loadModule, folder], steps[purpose]);
      return true;
    } catch (cause) {
      if (purpose === 'install') return false;
      if (cause instanceof AppiumSetupError) throw cause;
      throw new AppiumSetupError('DRIVER_CHECK_FAILED', 'DRIVER', { cause });
    }
  }

  /** The driver's main file; none when the driver is missing, incomplete or half-installed. */
  async #findProgram(platform: MobilePlatform): Promise<string | undefined> {
    const folder = this.#files.driverFolder(platform);
    const description = join(folder, 'package.json');
    if (wasInterrupted(this.#files.root, folder) || !existsSync(description)) return undefined;
    const { main } = JSON.parse(await readFile(description, 'utf8'));
    const program = typeof main === 'string' ? join(folder, main) : undefined;
    return program && existsSync(program) ? program : undefined;
  }
}

function installFailed(): AppiumSetupError {
  return new AppiumSetupError('DRIVER_INSTALL_FAILED', 'DRIVER');
}
