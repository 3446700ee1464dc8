/*
 * Puts the Android and iOS managers and the local automation server behind one object. Most
 * methods pass straight through to a manager. Device lists, session states and diagnostics instead
 * go through getInventorySnapshot, which lets simultaneous callers share one reading. A small
 * runner state stands beside this; it changes only through the methods here and touches no device.
 */
import type { AndroidAppBuild } from '../../../shared/contracts/devices/android-app-build.ts';
import type { HelperInventory } from '../../../shared/contracts/devices/android-helpers.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DeviceSessionState } from '../../../shared/contracts/devices/device-session-state.ts';
import type { RunnerDiagnostics } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import type { AdbManager } from '../android/adb-manager.ts';
import type { AndroidHelperMaintenance } from '../android/android-helper-maintenance.ts';
import type { IosManager } from '../ios/ios-manager.ts';
import type { IosAppBuild } from '../ios/read-ios-app-build.ts';
import type { KnownSession } from '../webdriver/known-sessions.ts';
import { fetchAppiumValue } from './fetch-appium-value.ts';
import { requireLocalOrigin } from './local-origin.ts';
import { readDeviceSessionStates } from './read-device-session-states.ts';
import { type InventorySnapshot, readInventory } from './read-inventory.ts';
import { readRunnerDiagnostics } from './read-runner-diagnostics.ts';
import { readServerStatus } from './read-server-status.ts';

type DeviceBridgeOptions = {
  android: AdbManager;
  ios: IosManager;
  /** The origin of the local automation server. */
  automationServer: string;
  getKnownSessions: (automationServer: string) => KnownSession[];
};

type RunnerState = {
  status: RunnerDiagnostics['agentStatus'];
  /** The bridge runs no job of its own. */
  activeJobId: null;
  lastError: 'EXECUTION_AGENT_NOT_CONNECTED' | null;
};

const readinessMs = 3000;

/** The application's one way to phones, emulators and simulators. */
export class DeviceBridge {
  readonly #options: DeviceBridgeOptions;
  /**
   * An origin without a slash at its end, so paths appended to it must begin with one.
   */
  readonly #automationServer: string;
  #runner: RunnerState = { status: 'idle', activeJobId: null, lastError: null };
  /**
   * Set only while a reading is under way.
   */
  #reading: Promise<InventorySnapshot> | undefined;

  constructor(options: DeviceBridgeOptions) {
    this.#options = options;
    // Throws for an address that isn't on this computer, before any request can be made.
    this.#automationServer = requireLocalOrigin(options.automationServer);
  }

  initializeRunner(): boolean {
    // The status stays idle although no agent is connected; the false result and lastError tell
    // the caller so.
    this.#runner = { ...this.#runner, status: 'idle', lastError: 'EXECUTION_AGENT_NOT_CONNECTED' };
    return false;
  }

  getState(): RunnerState {
    // A copy, because the methods below change the state in place and a caller's snapshot must not
    // change with it.
    return { ...this.#runner };
  }

  emergencyStop(): { success: boolean; timestamp: number } {
    this.#runner.status = 'stopped';
    return { success: true, timestamp: Date.now() };
  }

  stopRunner(): void {
    this.emergencyStop();
  }

  onLogout(): void {
    // Leaves lastError as it was, so a missing agent is still reported after a logout.
    this.#runner.status = 'idle';
  }

  cancelActiveRun(): { cancelled: boolean; message: string } {
    return { cancelled: false, message: '현재 진행 중인 실행 작업이 없습니다.' };
  }

  /** Callers share a reading that is under way; its result is not kept. */
  getInventorySnapshot(): Promise<InventorySnapshot> {
    // The field is cleared on success and on failure alike, so a failed reading isn't handed to
    // later callers. Whoever calls after that starts a new one.
    this.#reading ??= this.readInventory().finally(() => {
      this.#reading = undefined;
    });
    return this.#reading;
  }

  /**
   * Starts a new reading at each call, even while a shared one is under way.
   */
  readInventory(): Promise<InventorySnapshot> {
    return readInventory(this.#options.android, this.#options.ios);
  }

  async listDevices(): Promise<DeviceInfo[]> {
    const { devices } = await this.getInventorySnapshot();
    // Callers may share one snapshot, so each gets its own device objects. The copies are shallow.
    return devices.map((device) => ({ ...device }));
  }

  /**
   * Bypasses the shared reading: one caller's signal may cancel this listing without ending it for
   * others.
   */
  listAndroidDevices(signal: AbortSignal): Promise<DeviceInfo[]> {
    return this.#options.android.listDevices(signal);
  }

  async listIosDevices(signal: AbortSignal): Promise<DeviceInfo[]> {
    signal.throwIfAborted();
    // The listing takes no signal, so an abort can't cut it short. The check after it makes sure
    // that a cancelled caller gets the abort and not a late list.
    const devices = await this.#options.ios.listDevices();
    signal.throwIfAborted();
    return devices;
  }

  async readInstalledIosApp(udid: string, bundleId: string, signal: AbortSignal): Promise<IosAppBuild> {
    const devices = await this.listIosDevices(signal);
    // An id that matches nothing leaves device undefined and fails the status check. Two entries
    // with the same id are refused too, since it would be unclear which of them isRealDevice
    // describes.
    const [device, ...others] = devices.filter(({ deviceId }) => deviceId === udid);
    if (device?.status !== 'READY' || others.length > 0) throw new Error('IOS_DEVICE_UNAVAILABLE');
    return this.#options.ios.readInstalledApp(udid, bundleId, device.isRealDevice, signal);
  }

  hasAndroidApp(deviceId: string, packageName: string, signal: AbortSignal): Promise<boolean> {
    return this.#options.android.hasApp(deviceId, packageName, signal);
  }

  readInstalledAndroidBuild(
    deviceId: string,
    packageName: string,
    signal: AbortSignal,
  ): Promise<AndroidAppBuild> {
    return this.#options.android.getInstalledAppBuild(deviceId, packageName, signal);
  }

  readEmulatorName(deviceId: string, signal: AbortSignal): Promise<string> {
    return this.#options.android.readEmulatorName(deviceId, signal);
  }

  stopAndroidAutomation(deviceId: string, signal: AbortSignal): Promise<void> {
    return this.#options.android.stopUiAutomator2(deviceId, signal);
  }

  getAndroidAutomationHelpers(deviceId: string, signal: AbortSignal): Promise<HelperInventory> {
    return this.#options.android.getAutomationHelpers(deviceId, signal);
  }

  getAndroidHelperMaintenance(deviceId: string): AndroidHelperMaintenance {
    return this.#options.android.getHelperMaintenance(deviceId);
  }

  async getDeviceSessionStates(): Promise<DeviceSessionState[]> {
    const server = this.#automationServer;
    // The arguments are evaluated in order, so the known sessions are read after the device
    // listing has finished and include those begun meanwhile.
    return readDeviceSessionStates(
      await this.listDevices(),
      (path) => fetchAppiumValue(server + path),
      this.#options.getKnownSessions(server),
    );
  }

  async isAppiumReady(signal: AbortSignal): Promise<boolean> {
    // The caller's signal and the limit of 3000 ms both apply. An abort by the caller rejects; it
    // doesn't count as not ready.
    const { isReady } = await readServerStatus(this.#automationServer, { timeoutMs: readinessMs, signal });
    return isReady;
  }

  getDiagnostics(): Promise<RunnerDiagnostics> {
    // The agent status is taken now, while the adb version and the inventory are passed as
    // functions for the reader to call. The inventory joins a reading already under way.
    return readRunnerDiagnostics({
      readAdbVersion: () => this.#options.android.getVersion(),
      automationServer: this.#automationServer,
      getInventorySnapshot: () => this.getInventorySnapshot(),
      agentStatus: this.#runner.status,
    });
  }
}
