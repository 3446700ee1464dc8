import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { InventoryError } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import type { WorkerTask } from '../../../shared/contracts/mobile-runs/mobile-run.ts';

export type DesktopSettingsProps = {
  /** The selected project; empty when there is none. */
  projectId: string;
  userSession: Pick<DesktopSession, 'userId' | 'name' | 'email'>;
  serverUrl: string;
  isOnline: boolean;
  devices: DeviceInfo[];
  deviceRefreshFailed: boolean;
  /** Why devices may be missing from the list. */
  inventoryErrors?: InventoryError[];
  version: string;
  platform: string;
  /** A ready text that says how the last look for updates ended. */
  updateStatus: string;
  checkingUpdates: boolean;
  pingResult: { message: string; timestamp: number } | null;
  /** Whole milliseconds. */
  pingLatency: number | null;
  pinging: boolean;
  /** Absent while the screens cannot be switched. */
  onOpenWorkerRun?: (task: WorkerTask) => void;
  onLogout: () => void;
  onCheckUpdates: () => void;
  /** Removes the data at once: the page has asked before. */
  onCleanLocalData: () => void;
  onPing: () => void;
  onOpenTools: () => void;
  onRefreshDevices: () => void;
  onProjectDeleted: (projectId: string) => void;
};
