import { z } from 'zod';
import { AgentAuthError } from '../../../shared/contracts/channels/agent-auth-error.ts';
import type { AgentErrorCode } from '../../../shared/contracts/channels/agent-state.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { AgentFailure } from '../../core/agent/agent-failure.ts';
import { isTimeLimit } from '../../core/cancellation/cancellation.ts';
import { isBrokenConnection } from '../../core/http/passing-failure.ts';
import { isRefused, RejectedRequestError } from '../service-client/rejected-request-error.ts';
import { WebContractError } from '../snapshot/web-contract-error.ts';

const agentFailures: Partial<Record<AgentErrorCode, LocalWebBoundaryCode>> = {
  LOGIN_REQUIRED: 'ACCESS_REVOKED',
  ACCESS_DENIED: 'ACCESS_REVOKED',
  ACCOUNT_CHANGED: 'ACCESS_REVOKED',
  SECURE_STORAGE_UNAVAILABLE: 'SECURE_STORAGE_UNAVAILABLE',
  LOCAL_STORAGE_FAILED: 'SECURE_STORAGE_UNAVAILABLE',
  PROJECT_LIMIT: 'LOCAL_TARGET_BUSY',
  REQUEST_FAILED: 'SERVICE_UNAVAILABLE',
};

/** Whether the service has refused the user or the project. Only that may cost what is stored for them here. */
export function isAccessLost(failure: unknown): boolean {
  const error = originOf(failure);
  return error instanceof RejectedRequestError ? error.endsAccess : isSessionEnd(error);
}

/** What the user reads of a run that did not come about. */
export function startFailureCode(failure: unknown): LocalWebBoundaryCode {
  const error = originOf(failure);
  if (isAccessLost(error) || error instanceof AgentAuthError) return 'ACCESS_REVOKED';
  if (error instanceof LocalWebBoundaryError) return error.code;
  if (error instanceof AgentFailure) return agentFailures[error.code] ?? 'BOUNDARY_UNAVAILABLE';
  // Somebody else has changed or removed the record, the script or the run since the user looked.
  if (isRefused(error)) return [404, 409].includes(error.status) ? 'RUN_NOT_READY' : 'BOUNDARY_UNAVAILABLE';
  if (error instanceof RejectedRequestError) return 'SERVICE_UNAVAILABLE';
  if (error instanceof z.ZodError || error instanceof WebContractError) return 'INPUT_INVALID';
  if (isTimeLimit(error)) return 'NETWORK_TIMEOUT';
  return isBrokenConnection(error) ? 'NETWORK_UNAVAILABLE' : 'BOUNDARY_UNAVAILABLE';
}

/** Whoever says that access is gone because a request failed hands that failure on as the cause. */
function originOf(error: unknown): unknown {
  const isWrapped =
    error instanceof LocalWebBoundaryError && error.code === 'ACCESS_REVOKED' && error.cause !== undefined;
  return isWrapped ? originOf(error.cause) : error;
}

const isSessionEnd = (error: unknown) =>
  error instanceof DiscoveryContractError && error.code === 'SESSION_EXPIRED';
