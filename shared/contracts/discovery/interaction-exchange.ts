import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { DiscoveryRef, Language, LeaseToken, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DiscoveryRunStatus } from './discovery-codes.ts';
import { Interaction, InteractionAction, InteractionRef } from './discovery-interaction.ts';
import { agreesWithRun } from './run-fence.ts';

const openRequestFields = {
  locale: Language.default('ko'),
  interactionRef: InteractionRef,
  expectedRunVersion: Version,
  executionEpoch: Version,
  leaseToken: LeaseToken,
};

/** Opens a question that the AI decided to ask, or one that arose on this computer. */
export const InteractionOpenRequest = z.discriminatedUnion('source', [
  z.strictObject({ source: z.literal('DECISION'), ...openRequestFields, requestRef: DiscoveryRef }),
  z.strictObject({
    source: z.literal('LOCAL_BLOCK'),
    ...openRequestFields,
    code: z.enum(['PRIVACY_BLOCKED', 'APP_BLOCKED', 'DEVICE_DISCONNECTED', 'ACTION_UNKNOWN']),
  }),
]);
export type InteractionOpenRequest = z.infer<typeof InteractionOpenRequest>;

export const InteractionExpireRequest = z.strictObject({
  expectedRunVersion: Version,
  executionEpoch: Version,
  interactionVersion: Version,
  leaseToken: LeaseToken,
});
export type InteractionExpireRequest = z.infer<typeof InteractionExpireRequest>;

const acknowledgementFields = {
  serverTime: DateTime,
  currentRunVersion: Version,
  currentExecutionEpoch: Version,
  currentStatus: DiscoveryRunStatus,
  interaction: Interaction,
  originalRunVersion: Version,
  acceptedRunVersion: Version,
  executionEpoch: Version,
  replayed: z.boolean(),
};

export const InteractionOpenAck = z
  .strictObject(acknowledgementFields)
  .check(
    rule(
      (ack) =>
        ack.acceptedRunVersion === ack.originalRunVersion + 1 &&
        ack.interaction.executionEpoch === ack.executionEpoch &&
        agreesWithRun({ ...ack, status: 'WAITING_USER' }) &&
        (ack.replayed || ack.interaction.status === 'PENDING'),
    ),
  );
export type InteractionOpenAck = z.infer<typeof InteractionOpenAck>;

type Resolution = {
  status: 'PREPARING' | 'FINALIZING' | 'CANCEL_REQUESTED';
  action: InteractionAction | null;
  outcome: 'ANSWERED' | 'EXPIRED' | 'CANCELLED';
};

/** Whether the run's status fits the way in which the question ended. */
function followsOutcome({ status, action, outcome }: Resolution): boolean {
  if (outcome === 'EXPIRED') return action === null && status === 'FINALIZING';
  if (outcome === 'CANCELLED') return action === null && status === 'CANCEL_REQUESTED';
  if (action === 'CONTINUE') return status === 'PREPARING';
  if (action === 'STOP') return status === 'FINALIZING';
  return action === 'SKIP' && status !== 'CANCEL_REQUESTED';
}

/** What became of a question that was answered, ran out or was withdrawn. */
export const InteractionResolution = z
  .strictObject({
    ...acknowledgementFields,
    status: z.enum(['PREPARING', 'FINALIZING', 'CANCEL_REQUESTED']),
    action: InteractionAction.nullable(),
    outcome: z.enum(['ANSWERED', 'EXPIRED', 'CANCELLED']),
  })
  .check(
    rule(
      (ack) =>
        ack.acceptedRunVersion === ack.originalRunVersion + 1 &&
        ack.executionEpoch === ack.interaction.executionEpoch + 1 &&
        ack.interaction.status === ack.outcome &&
        ack.interaction.version === 2 &&
        agreesWithRun(ack) &&
        followsOutcome(ack),
    ),
  );
export type InteractionResolution = z.infer<typeof InteractionResolution>;
