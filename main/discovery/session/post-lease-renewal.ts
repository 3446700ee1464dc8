import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  LeaseHeartbeatReply,
  LeaseHeartbeatRequest,
} from '../../../shared/contracts/discovery/discovery-runtime.ts';
import { isConnectionError } from '../../core/http/passing-failure.ts';
import { readEnvelope } from '../../core/http/read-envelope.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import { type RunCaller, sendToRun } from '../service/post-to-run.ts';

const largestReply = 16_384;

/** A renewal that failed for now; it may be tried again while the lease lasts. */
export class TransientLeaseError extends Error {
  override readonly name = 'TransientLeaseError';

  constructor(reason: 'NETWORK' | 'SERVER' | 'TIMEOUT', options?: ErrorOptions) {
    super(reason, options);
  }
}

const transientStatuses = [408, 429, 500, 502, 503, 504];
const codesByStatus: Partial<Record<number, DiscoveryErrorCode>> = {
  400: 'INPUT_INVALID',
  404: 'RUN_NOT_FOUND',
  409: 'VERSION_CONFLICT',
  413: 'PAYLOAD_TOO_LARGE',
};

/** Asks the service for the lease of a run, for a while. */
export async function postLeaseRenewal(
  caller: RunCaller,
  given: LeaseHeartbeatRequest,
  signal: AbortSignal,
): Promise<LeaseHeartbeatReply> {
  const request = parseOrFail(LeaseHeartbeatRequest, given);
  let status: number | undefined;
  try {
    const response = await sendToRun(caller, 'lease', JSON.stringify(request), signal);
    status = response.status;
    const { data } = await readEnvelope(response, largestReply);
    const reply = parseOrFail(LeaseHeartbeatReply, data, 'PROTOCOL_UNSUPPORTED');
    const isAnswer = reply.runId === caller.runId && reply.agentSequence === request.agentSequence;
    ensure(status === 200 && isAnswer, 'PROTOCOL_UNSUPPORTED');
    return reply;
  } catch (error) {
    signal.throwIfAborted();
    throw leaseFailure(error, status);
  }
}

/** A reason that the service gives ends the lease, whatever the status; without one the status decides. */
function leaseFailure(error: unknown, status = 200): unknown {
  if (isConnectionError(error)) return new TransientLeaseError('NETWORK', { cause: error });
  const isUnexplained =
    error instanceof DiscoveryContractError &&
    (error.code === 'INTERNAL_ERROR' || error.code === 'PROTOCOL_UNSUPPORTED');
  if (!isUnexplained || status === 200) return error;
  if (transientStatuses.includes(status)) return new TransientLeaseError('SERVER', { cause: error });
  return new DiscoveryContractError(codesByStatus[status] ?? 'PROTOCOL_UNSUPPORTED');
}
