import { z } from 'zod';
import {
  ExplorationResumeCommand,
  ExplorationResumeReceipt,
  WaitingResumeCommand,
} from '../../../shared/contracts/discovery/discovery-resume.ts';
import { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { DiscoveryRef } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import { type DiscoveryScope, RunOwner } from '../run/discovery-scope.ts';
import { currentFence, isBehind } from '../run/run-position.ts';
import {
  assertPrivateAnswer,
  matchesWaitingRequest,
  WaitingRecoveryReceipt,
} from './waiting-recovery-receipt.ts';

const hasReceiptWhenAdopted = ({ adopted, receipt }: { adopted: boolean; receipt?: unknown }) =>
  !adopted || receipt !== undefined;

/** How far the recovery of an exploration has come; `predecessor` is the recovery before it. */
const ExplorationRecoveryEntry = z
  .strictObject({
    request: ExplorationResumeCommand,
    receipt: ExplorationResumeReceipt.optional(),
    predecessor: z
      .strictObject({ request: ExplorationResumeCommand, receipt: ExplorationResumeReceipt })
      .optional(),
    adopted: z.boolean().default(false),
  })
  .check(rule(hasReceiptWhenAdopted));
export type ExplorationRecoveryEntry = z.infer<typeof ExplorationRecoveryEntry>;

function isPrivate({ answer }: WaitingResumeCommand): boolean {
  try {
    assertPrivateAnswer(answer.answer);
    return true;
  } catch {
    return false;
  }
}
const PrivateWaitingCommand = WaitingResumeCommand.check(rule(isPrivate));

/** How far the answer has come to a question that was open when the application ended. */
const WaitingRecoveryEntry = z
  .strictObject({
    request: PrivateWaitingCommand,
    receipt: WaitingRecoveryReceipt.optional(),
    adopted: z.boolean().default(false),
    predecessor: z
      .strictObject({ request: PrivateWaitingCommand, receipt: WaitingRecoveryReceipt })
      .optional(),
  })
  .check(rule(hasReceiptWhenAdopted));
export type WaitingRecoveryEntry = z.infer<typeof WaitingRecoveryEntry>;

const recordFields = {
  version: z.literal(1),
  owner: RunOwner,
  selection: DiscoverySelection,
  /** Names the start for the service, which finds the run by it. */
  startKey: DiscoveryRef,
  runId: DiscoveryRef.nullable(),
  cleanupConfirmed: z.boolean(),
  explorationRecovery: ExplorationRecoveryEntry.optional(),
  waitingRecovery: WaitingRecoveryEntry.optional(),
  reservationState: z.enum(['PREPARING', 'REQUESTED', 'ABANDONED']).default('REQUESTED'),
};
type Fields = z.infer<z.ZodObject<typeof recordFields>>;

/** Whether a receipt answers that request, for the run of the record. */
export const answersExploration = (
  { runId, selection }: Pick<Fields, 'runId' | 'selection'>,
  request: ExplorationResumeCommand,
  receipt: ExplorationResumeReceipt,
): boolean =>
  receipt.runId === runId &&
  receipt.projectId === selection.projectId &&
  receipt.commandRef === request.commandRef &&
  receipt.originalRunVersion === request.expectedRunVersion &&
  receipt.originalExecutionEpoch === request.executionEpoch;

function isSoundReservation({ reservationState, runId, cleanupConfirmed }: Fields): boolean {
  if (reservationState === 'REQUESTED') return !cleanupConfirmed || runId !== null;
  return runId === null && !cleanupConfirmed;
}

function isSoundExploration(record: Fields): boolean {
  const entry = record.explorationRecovery;
  if (!entry) return true;
  const { request, receipt, predecessor } = entry;
  if (record.reservationState !== 'REQUESTED' || record.runId === null) return false;
  if (receipt && !answersExploration(record, request, receipt)) return false;
  return (
    !predecessor ||
    (answersExploration(record, predecessor.request, predecessor.receipt) &&
      predecessor.request.commandRef !== request.commandRef &&
      !isBehind(request, currentFence(predecessor.receipt)))
  );
}

/** Whether an answer given at this position can follow the last one: the run must have moved on since. */
export const followsAnswer = (fence: RunFence, last: WaitingRecoveryReceipt): boolean =>
  fence.expectedRunVersion > last.acceptedRunVersion &&
  fence.executionEpoch > last.executionEpoch &&
  !isBehind(fence, currentFence(last));

/** The position of the run at which an answer was given. */
export const fenceOfAnswer = ({
  executionEpoch,
  answer,
}: {
  executionEpoch: number;
  answer: { expectedRunVersion: number };
}): RunFence => ({ expectedRunVersion: answer.expectedRunVersion, executionEpoch });

function isSoundWaiting(record: Fields): boolean {
  const { waitingRecovery: entry, explorationRecovery, runId, selection } = record;
  if (!entry) return true;
  if (record.reservationState !== 'REQUESTED' || runId === null) return false;
  if (explorationRecovery && !explorationRecovery.adopted && !entry.adopted) return false;
  const run = { projectId: selection.projectId, runId };
  const { request, receipt, predecessor } = entry;
  if (receipt && !matchesWaitingRequest(request, receipt, run)) return false;
  return (
    !predecessor ||
    (matchesWaitingRequest(predecessor.request, predecessor.receipt, run) &&
      predecessor.receipt.status === 'PREPARING' &&
      predecessor.request.commandRef !== request.commandRef &&
      predecessor.request.interactionRef !== request.interactionRef &&
      followsAnswer(fenceOfAnswer(request), predecessor.receipt))
  );
}

/** The run that this computer has started last, for whom, and how far its recovery has come. */
export const DiscoveryOwnerRecord = z
  .strictObject(recordFields)
  .check(rule(isSoundReservation), rule(isSoundExploration), rule(isSoundWaiting));
export type DiscoveryOwnerRecord = z.infer<typeof DiscoveryOwnerRecord>;

/** A record whose run exists at the service and whose clean-up is not confirmed. */
export type OpenRunRecord = DiscoveryOwnerRecord & { runId: string; cleanupConfirmed: false };

export const isOpenRun = (record: DiscoveryOwnerRecord | null): record is OpenRunRecord =>
  record !== null &&
  record.runId !== null &&
  !record.cleanupConfirmed &&
  record.reservationState === 'REQUESTED';

/** Names everything that is kept of the record's run. */
export const scopeOf = ({
  owner,
  selection,
  runId,
}: Pick<DiscoveryOwnerRecord, 'owner' | 'selection'> & { runId: string }): DiscoveryScope => ({
  ...owner,
  agentId: selection.agentId,
  projectId: selection.projectId,
  runId,
});
