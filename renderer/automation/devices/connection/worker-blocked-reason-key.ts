import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';

const keys: Record<WorkerBlockedReason, MessageKey> = {
  DEVICE_BUSY_INSPECTING: 'desktopWorker.blocked.inspector',
  DEVICE_HAS_UNCLEANED_ATTEMPT: 'desktopWorker.blocked.cleanup',
  DEVICE_NOT_READY: 'desktopWorker.blocked.device',
  APPIUM_UNAVAILABLE: 'desktopWorker.blocked.appium',
  IOS_SIGNING_NOT_CONFIGURED: 'desktopIosSigning.required',
  RESULT_RECOVERY_REQUIRED: 'desktopWorker.blocked.delivery',
  DISCOVERY_ACTIVE: 'desktopWorker.blocked.discovery',
  AGENT_REVOKED: 'desktopWorker.reason.AGENT_REVOKED',
  AGENT_AUTH_REJECTED: 'desktopWorker.reason.AGENT_AUTH_REJECTED',
};

/** Says why the worker stopped taking runs, and what helps. */
export function workerBlockedReasonKey(reason: WorkerBlockedReason | undefined): MessageKey {
  return (reason && keys[reason]) ?? 'desktopWorker.blocked';
}
