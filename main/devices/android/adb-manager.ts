import type { AndroidAppBuild } from '../../../shared/contracts/devices/android-app-build.ts';
import { HelperDeviceId, type HelperInventory } from '../../../shared/contracts/devices/android-helpers.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { readAgain } from '../tools/read-again.ts';
import { resolveAdbPath } from '../tools/resolve-sdk-tool.ts';
import { runToolText } from '../tools/run-device-command.ts';
import { type Adb, readingBytes } from './adb.ts';
import { AndroidHelperMaintenance } from './android-helper-maintenance.ts';
import { hasPackage } from './has-package.ts';
import { listAndroidDevices } from './list-android-devices.ts';
import { readAndroidAppBuild } from './read-android-app-build.ts';
import { readEmulatorName } from './read-emulator-name.ts';
import { readHelperInventory } from './read-helper-inventory.ts';
import { stopUiAutomator } from './stop-ui-automator.ts';

/** Reaches Android devices through adb. */
export class AdbManager {
  readonly #fixedPath: string | undefined;
  readonly #adb: Adb = (args, limits) => runToolText(this.adbPath, args, limits);

  constructor(fixedPath?: string) {
    this.#fixedPath = fixedPath;
  }

  /** Looked up on each use, as an SDK may be installed while the application runs. */
  get adbPath(): string {
    return this.#fixedPath ?? resolveAdbPath();
  }

  async getVersion(): Promise<string> {
    const output = await this.#adb(['version'], { timeoutMs: 2000 });
    const version = /Android Debug Bridge version ([\d.]+)/.exec(output)?.[1];
    if (!version) throw new DeviceCommandError('INVALID_OUTPUT');
    return version;
  }

  listDevices(signal?: AbortSignal): Promise<DeviceInfo[]> {
    return listAndroidDevices(this.#adb, signal);
  }

  async getDevice(deviceId: string): Promise<DeviceInfo | null> {
    const devices = await this.listDevices();
    return devices.find((device) => device.deviceId === deviceId) ?? null;
  }

  readEmulatorName(deviceId: string, signal: AbortSignal): Promise<string> {
    return readEmulatorName(this.#adb, deviceId, signal);
  }

  getAutomationHelpers(deviceId: string, signal?: AbortSignal): Promise<HelperInventory> {
    return readHelperInventory(this.#adb, deviceId, signal);
  }

  stopUiAutomator2(deviceId: string, signal: AbortSignal): Promise<void> {
    return stopUiAutomator(this.#adb, deviceId, signal);
  }

  hasApp(deviceId: string, packageName: string, signal: AbortSignal): Promise<boolean> {
    return readAgain(signal, () => hasPackage(this.#adb, deviceId, packageName, signal));
  }

  getInstalledAppBuild(deviceId: string, packageName: string, signal: AbortSignal): Promise<AndroidAppBuild> {
    return readAgain(signal, () => readAndroidAppBuild(this.#adb, deviceId, packageName, { signal }));
  }

  getHelperMaintenance(deviceId: string): AndroidHelperMaintenance {
    HelperDeviceId.parse(deviceId);
    return new AndroidHelperMaintenance({
      run: (args, signal) => this.#adb(['-s', deviceId, ...args], { signal, maxBytes: readingBytes }),
      readInventory: (signal) => this.getAutomationHelpers(deviceId, signal),
    });
  }
}
