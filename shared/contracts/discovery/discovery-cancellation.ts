/*
 * Validates a request to cancel a run and the reply to it. A cancellation records the version and
 * epoch before and after it, and the reply sets it beside the run's latest cancellation and the
 * run itself. `isConsistent` checks that these three fit together: the numbers through
 * `liesWithin`, and the state of the run through its status.
 */
import { z } from 'zod';
import { Uuid, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { isFinalStatus } from './discovery-codes.ts';
import { CancelIntent } from './discovery-requests.ts';
import { DiscoveryRunSummary } from './discovery-run.ts';

export const CancelRequest = z.strictObject({ expectedRunVersion: Version, ...CancelIntent.shape });
export type CancelRequest = z.infer<typeof CancelRequest>;

/**
 * Accepting a cancellation raises version and epoch by one each, so version 5 and epoch 1 become 6
 * and 2. A missing `nativeCleanupRequired` is read as true.
 */
export const Cancellation = z
  .strictObject({
    cancelRef: Uuid,
    originalRunVersion: Version,
    acceptedRunVersion: Version,
    originalExecutionEpoch: Version,
    executionEpoch: Version,
    status: z.enum(['CANCEL_REQUESTED', 'CANCELLED']),
    preserveResults: z.boolean(),
    nativeCleanupRequired: z.boolean().default(true),
    eventSequence: Version,
  })
  .check(
    rule(
      (cancellation) =>
        cancellation.acceptedRunVersion === cancellation.originalRunVersion + 1 &&
        cancellation.executionEpoch === cancellation.originalExecutionEpoch + 1,
    ),
  );
export type Cancellation = z.infer<typeof Cancellation>;

const liesWithin = (run: DiscoveryRunSummary, cancellation: Cancellation) =>
  cancellation.acceptedRunVersion <= run.version &&
  cancellation.executionEpoch <= run.executionEpoch &&
  cancellation.eventSequence <= run.lastEventSequence;

const isEnding = ({ status }: DiscoveryRunSummary) =>
  status === 'CANCEL_REQUESTED' || status === 'FINALIZING';

type CancelOutcome = {
  requestedRunVersion: number;
  cancellation: Cancellation | null;
  currentCancellation: Cancellation | null;
  replayed: boolean;
  run: DiscoveryRunSummary;
};

function isConsistent({
  requestedRunVersion,
  cancellation,
  currentCancellation,
  replayed,
  run,
}: CancelOutcome) {
  if (!run.isOwner || (currentCancellation && !liesWithin(run, currentCancellation))) return false;
  // Nothing to cancel: the run had ended before.
  if (!cancellation) return !replayed && isFinalStatus(run.status);
  // The latest cancellation must be this one or a later one, and the run must be ending or ended.
  // A fresh cancellation has to start from the version that the request named; a replayed one was
  // made before and may stem from another version, so that test is waived.
  return (
    currentCancellation !== null &&
    currentCancellation.eventSequence >= cancellation.eventSequence &&
    liesWithin(run, cancellation) &&
    (isEnding(run) || isFinalStatus(run.status)) &&
    (replayed || cancellation.originalRunVersion === requestedRunVersion)
  );
}

export const CancelReply = z
  .strictObject({
    requestedRunVersion: Version,
    /** The one that this request made, or had made before. */
    cancellation: Cancellation.nullable(),
    /** The run's latest. */
    currentCancellation: Cancellation.nullable(),
    replayed: z.boolean(),
    run: DiscoveryRunSummary,
  })
  .check(rule(isConsistent));
export type CancelReply = z.infer<typeof CancelReply>;
