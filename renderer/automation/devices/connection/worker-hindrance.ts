import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type {
  WorkerBlockedReason,
  WorkerState,
} from '../../../../shared/contracts/mobile-runs/worker-state.ts';

const keys: Record<WorkerBlockedReason, MessageKey> = {
  DEVICE_BUSY_INSPECTING: 'desktopWorker.blocked.inspector',
  DEVICE_HAS_UNCLEANED_ATTEMPT: 'desktopWorker.blocked.signInAgain',
  DEVICE_NOT_READY: 'desktopWorker.blocked.device',
  DEVICE_REPLACED: 'desktopWorker.waiting.replaced',
  APPIUM_UNAVAILABLE: 'desktopWorker.blocked.appium',
  IOS_SIGNING_NOT_CONFIGURED: 'desktopIosSigning.required',
  RESULT_RECOVERY_REQUIRED: 'desktopWorker.blocked.delivery',
  DISCOVERY_ACTIVE: 'desktopWorker.blocked.discovery',
  AGENT_REVOKED: 'desktopWorker.reason.AGENT_REVOKED',
  AGENT_AUTH_REJECTED: 'desktopWorker.reason.AGENT_AUTH_REJECTED',
  SERVICE_UNAVAILABLE: 'desktopWorker.waiting.service',
  STORAGE_UNAVAILABLE: 'desktopWorker.waiting.storage',
};

/** What passes by itself while the worker polls on. */
const waitingKeys: Partial<Record<WorkerBlockedReason, MessageKey>> = {
  DEVICE_NOT_READY: 'desktopWorker.waiting.device',
  DEVICE_HAS_UNCLEANED_ATTEMPT: 'desktopWorker.waiting.cleanup',
  RESULT_RECOVERY_REQUIRED: 'desktopWorker.waiting.delivery',
  APPIUM_UNAVAILABLE: 'desktopWorker.waiting.appium',
};

/** Says why the worker takes no runs at this moment, and what helps; nothing while it does take them. */
export function workerHindrance(worker: WorkerState | undefined): MessageKey | undefined {
  const { status, blockedReason } = worker ?? {};
  if (!blockedReason) return status === 'blocked' ? 'desktopWorker.blocked' : undefined;
  return (status === 'polling' ? waitingKeys[blockedReason] : undefined) ?? keys[blockedReason];
}
