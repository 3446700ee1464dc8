import type { Acknowledgement, RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure } from '../run/ensure.ts';
import { currentFence, isBehind } from '../run/run-position.ts';

/** How far a recovery has come. Until the run has gone on from it, the same command is sent again. */
type RecoveryEntry<Command, Receipt> = {
  request: Command;
  receipt?: Receipt | undefined;
  adopted: boolean;
  /** The recovery before this one. */
  predecessor?: { request: Command; receipt: Receipt } | undefined;
};

export function beginRecovery<Command, Receipt>(
  last: RecoveryEntry<Command, Receipt> | undefined,
  request: Command,
): RecoveryEntry<Command, Receipt> {
  const predecessor = last?.receipt && { request: last.request, receipt: last.receipt };
  return { request, ...(predecessor && { predecessor }), adopted: false };
}

/** Whether a run that stands here has gone on from that recovery. */
export const hasGoneOn = (
  { adopted, receipt }: RecoveryEntry<unknown, Acknowledgement>,
  fence: RunFence,
): boolean => adopted && receipt !== undefined && !isBehind(fence, currentFence(receipt));

/**
 * Notes the service's receipt for the command. A repeated one must say the same, and no earlier position of the run.
 */
export function withReceipt<Entry extends { receipt?: Acknowledgement | undefined }>(
  entry: Entry,
  receipt: NonNullable<Entry['receipt']>,
): Entry {
  const { receipt: known } = entry;
  const isAcceptable =
    !known ||
    (receiptIdentityKey(known) === receiptIdentityKey(receipt) &&
      !isBehind(currentFence(receipt), currentFence(known)));
  ensure(isAcceptable, 'VERSION_CONFLICT');
  return { ...entry, receipt };
}

/** Equal for every receipt of one command, wherever the run stands meanwhile. */
function receiptIdentityKey(receipt: Acknowledgement): string {
  const { currentRunVersion, currentExecutionEpoch, currentStatus, replayed, ...lasting } = receipt;
  return JSON.stringify(lasting);
}
