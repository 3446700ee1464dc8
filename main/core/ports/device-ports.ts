import type {
  HelperCleanupRequest,
  HelperCleanupResult,
  HelperInventory,
} from '../../../shared/contracts/devices/android-helpers.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DeviceSessionState } from '../../../shared/contracts/devices/device-session-state.ts';
import type { RunnerDiagnostics } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';
import type { VirtualDeviceList } from '../../../shared/contracts/devices/virtual-devices.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { LocalIdentity } from '../session/server-origin.ts';

/** The one way to phones and emulators: what is connected, and what runs on them. */
export type DeviceBridge = {
  initializeRunner(): unknown;
  stopRunner(): unknown;
  emergencyStop(): { success: boolean; timestamp: number };
  onLogout(): void;
  cancelActiveRun(): { cancelled: boolean; message: string };
  listDevices(): Promise<DeviceInfo[]>;
  listAndroidDevices(signal: AbortSignal): Promise<DeviceInfo[]>;
  getDeviceSessionStates(): Promise<DeviceSessionState[]>;
  getAndroidAutomationHelpers(deviceId: string, signal: AbortSignal): Promise<HelperInventory>;
  getDiagnostics(): Promise<RunnerDiagnostics>;
};

/** The local automation server, which is installed on first use. */
export type AutomationEngine = {
  /** Whether this application has started the server that runs: then nothing on it is from before. */
  readonly hasOwnServer: boolean;
  ensure(platform: MobilePlatform, allowInstall?: boolean): Promise<void>;
  driverInstalled(platform: MobilePlatform): Promise<boolean>;
  /** Whether all that the running server does to an Android device is known, so that it can be taken back. */
  hasAuditedAndroidCleanupDriver(): Promise<boolean>;
  /** Final for this engine; later work needs a new one. */
  stop(): unknown;
};

type AfterSessionStep = (signal: AbortSignal) => Promise<void>;

/** Remembers which helper apps a device had before automation, so that a clean-up removes the others. */
export type AndroidHelperBaselines = {
  prepare(scope: LocalIdentity, deviceId: string, signal: AbortSignal): Promise<AfterSessionStep>;
  cleanup(request: HelperCleanupRequest): Promise<HelperCleanupResult>;
};

/** Runs before each automation session on an Android device, and again after it has begun. */
export type AndroidSessionPreparation = {
  before(deviceId: string, signal: AbortSignal): Promise<AfterSessionStep>;
};

export type VirtualDevices = {
  list(): Promise<VirtualDeviceList>;
  /** Asks `assertSession` again between the steps of the boot. */
  start(id: string, assertSession: () => Promise<void>): Promise<DeviceInfo>;
  openAppStore(deviceId: string, app: string): Promise<void>;
};

/** Installs what a virtual device needs; one set-up at a time. */
export type VirtualDeviceSetup = {
  readonly state: VirtualDeviceSetupState;
  start(platform: MobilePlatform): unknown;
  answer(accepted: boolean, licenseId: string): void;
  cancel(): void;
};
