import type { DiscoveryErrorCode } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import { statusOf } from '../../transport/request-failure.ts';

const finalCodes: DiscoveryErrorCode[] = ['FORBIDDEN', 'SESSION_EXPIRED', 'PROTOCOL_UNSUPPORTED'];

/** Whether an automatic repetition would only bring the same answer. */
export function isFinalRefusal(error: unknown): boolean {
  if (error instanceof DiscoveryContractError) return finalCodes.includes(error.code);
  return [401, 403, 404].includes(statusOf(error) ?? 0);
}
