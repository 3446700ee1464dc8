import { z } from 'zod';
import { DiscoveryRef, LeaseToken, Uuid, Version } from '../../primitives.ts';
import { rule } from '../../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryRunStatus } from '../discovery-codes.ts';
import { ActiveTime } from '../discovery-run.ts';
import { agreesWithRun, currentRunFields, RunFence } from '../run-fence.ts';

const commandFields = { commandRef: Uuid, ...RunFence.shape, leaseToken: LeaseToken };

/** Begins, ends or gives up the exploration of a run. */
export const CheckpointCommand = z.discriminatedUnion('command', [
  z.strictObject({ command: z.literal('ACTIVATE'), ...commandFields }),
  z
    .strictObject({
      command: z.literal('FINISH_EXPLORATION'),
      ...commandFields,
      reason: z.enum(['DECISION', 'LIMIT_REACHED']),
      /** The request whose decision ended the exploration. */
      requestRef: DiscoveryRef.nullable(),
    })
    .check(rule(({ reason, requestRef }) => (requestRef !== null) === (reason === 'DECISION'))),
  z.strictObject({ command: z.literal('FAIL'), ...commandFields, errorCode: DiscoveryErrorCode }),
]);
export type CheckpointCommand = z.infer<typeof CheckpointCommand>;

const statusAfter = { ACTIVATE: 'EXPLORING', FINISH_EXPLORATION: 'FINALIZING', FAIL: 'FAILED' };

export const CheckpointReceipt = z
  .strictObject({
    commandRef: Uuid,
    command: z.enum(['ACTIVATE', 'FINISH_EXPLORATION', 'FAIL']),
    originalRunVersion: Version,
    acceptedRunVersion: Version,
    executionEpoch: Version,
    status: DiscoveryRunStatus,
    activeMs: ActiveTime,
    remainingActiveMs: ActiveTime,
    ...currentRunFields,
  })
  .check(
    rule(
      (receipt) =>
        receipt.acceptedRunVersion === receipt.originalRunVersion + 1 &&
        receipt.status === statusAfter[receipt.command] &&
        agreesWithRun(receipt),
      'Invalid checkpoint acknowledgement',
    ),
  );
export type CheckpointReceipt = z.infer<typeof CheckpointReceipt>;
