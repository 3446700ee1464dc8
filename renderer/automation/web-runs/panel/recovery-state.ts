import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';

const faultsToRecover = ['CLEANUP_UNCONFIRMED', 'SECURE_STORAGE_UNAVAILABLE', 'EVENT_DELIVERY_FAILED'];
const executing = ['PREPARING', 'RUNNING', 'STOPPING'];

type Reading = {
  state: WebRunState | undefined;
  /** The state could not be read, or the last recovery failed. */
  isFailed: boolean;
};

const isDeliveryPending = ({ pendingEventCount = 0, undeliveredRunCount = 0 }: WebRunState) =>
  pendingEventCount > 0 || undeliveredRunCount > 0;

export const isExecuting = (state: WebRunState | undefined) =>
  state !== undefined && executing.includes(state.status);

export const needsRecovery = (state: WebRunState) =>
  state.status === 'RECOVERY_REQUIRED' ||
  isDeliveryPending(state) ||
  faultsToRecover.includes(state.errorCode ?? '');

/** Whether nothing of any earlier run is left on this computer. */
export const isRecovered = ({ state, isFailed }: Reading) =>
  !isFailed &&
  state?.status === 'IDLE' &&
  state.cleanupConfirmed &&
  !state.errorCode &&
  !isDeliveryPending(state);

/** Says what still stands in the way of the next run. */
export function recoveryMessageKey({ state, isFailed }: Reading): MessageKey {
  if (isFailed) return 'webExecution.recovery.failed';
  if (!state) return 'webExecution.localError';
  // While the keychain is locked, the advice to sign in again would not help.
  if (state.errorCode === 'SECURE_STORAGE_UNAVAILABLE') return 'webExecution.startFailure.storage';
  if (!state.cleanupConfirmed)
    return state.projectId === null
      ? 'webExecution.recovery.originalSession'
      : 'webExecution.recovery.cleanupRequired';
  if (isDeliveryPending(state)) return 'webExecution.recovery.deliveryPending';
  if (state.errorCode) return 'webExecution.recovery.failed';
  return state.status === 'IDLE' ? 'webExecution.recovery.ready' : 'webExecution.recoveryNotice';
}
