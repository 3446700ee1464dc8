import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import type { WaitingRecoveryEntry } from '../journals/owner-record.ts';

/** What pages are told of an answer that was given after a restart and may not have arrived. */
export function describeWaitingRecovery({
  request,
  receipt,
  adopted,
}: WaitingRecoveryEntry): DiscoveryState['waitingRecovery'] {
  const { executionEpoch, interactionRef } = request;
  const { idempotencyKey: _key, ...answer } = request.answer;
  const accepted = receipt && {
    version: receipt.acceptedRunVersion,
    executionEpoch: receipt.executionEpoch,
    status: receipt.status,
  };
  return { choice: { ...answer, executionEpoch, interactionRef }, accepted: accepted ?? null, adopted };
}
