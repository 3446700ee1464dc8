import { sessionUnverified } from '../../../../shared/contracts/channels/session-failures.ts';
import type { WorkerBlockedReason } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { AgentFailure } from '../../../core/agent/agent-failure.ts';
import { isBrokenConnection } from '../../../core/http/passing-failure.ts';
import { OutboxStorageError } from '../outbox/outbox-storage-error.ts';

export const iosDeviceUnavailable = 'IOS_DEVICE_UNAVAILABLE';

/** What a cycle has failed for, if that passes by itself: the next one may succeed. */
export function passingFailureOf(error: unknown): WorkerBlockedReason | undefined {
  if (error instanceof OutboxStorageError) return error.mayPass ? 'STORAGE_UNAVAILABLE' : undefined;
  if (!(error instanceof Error)) return undefined;
  if (error.message === iosDeviceUnavailable) return 'DEVICE_NOT_READY';
  const isUnreachable =
    isBrokenConnection(error) ||
    error.message === sessionUnverified ||
    (error instanceof AgentFailure && error.code === 'REQUEST_FAILED');
  return isUnreachable ? 'SERVICE_UNAVAILABLE' : passingFailureOf(error.cause);
}
