import type { WorkerState } from '../mobile-runs/worker-state.ts';
import type { MobilePlatform } from '../primitives.ts';
import type { IosSessionFailureCode } from './ios-session-failure.ts';

/** Why a device tool failed. */
export type DeviceCommandErrorCode = 'UNAVAILABLE' | 'INVALID_OUTPUT' | 'TIMEOUT' | 'FAILED';

/** A platform whose devices could not be listed, or an iOS device that no session can use. */
export type InventoryError = {
  platform: MobilePlatform;
  code: DeviceCommandErrorCode;
  iosSessionFailureCode?: IosSessionFailureCode;
};

/** What the device bridge finds out about the tools on this computer. */
export type RunnerDiagnostics = {
  nodeVersion: string;
  /** `process.platform`. */
  platform: string;
  adbAvailable: boolean;
  adbVersion?: string;
  appiumRunning: boolean;
  appiumVersion?: string;
  devicesConnectedCount: number;
  inventoryErrors: InventoryError[];
  agentStatus: 'idle' | 'stopped';
};

export type DiagnosticsReply = RunnerDiagnostics & {
  /** Whether the automation engine has the driver of each platform asked about. */
  appiumDrivers: Partial<Record<MobilePlatform, boolean>>;
  /** Present when one platform was asked about. */
  appiumDriverReady?: boolean;
  workerStatus: WorkerState['status'];
};
