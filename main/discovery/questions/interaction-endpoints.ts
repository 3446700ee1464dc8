import type { z } from 'zod';
import { InteractionRef } from '../../../shared/contracts/discovery/discovery-interaction.ts';
import {
  InteractionExpireRequest,
  InteractionOpenAck,
  InteractionOpenRequest,
  InteractionResolution,
} from '../../../shared/contracts/discovery/interaction-exchange.ts';
import { agreesWithRun, type RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

/** Opens a question to the user; the run waits from then on. */
export async function openInteraction(
  caller: RunCaller,
  given: z.input<typeof InteractionOpenRequest>,
  signal: AbortSignal,
): Promise<InteractionOpenAck> {
  const request = parseOrFail(InteractionOpenRequest, given);
  const ack = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'interactions', request, InteractionOpenAck, signal),
  );
  const isAnswer =
    ack.interaction.interactionRef === request.interactionRef &&
    ack.originalRunVersion === request.expectedRunVersion &&
    ack.executionEpoch === request.executionEpoch + 1;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return ack;
}

/** Tells the service that nobody has answered in time. */
export async function expireInteraction(
  caller: RunCaller,
  interactionRef: string,
  given: InteractionExpireRequest,
  signal: AbortSignal,
): Promise<InteractionResolution> {
  const request = parseOrFail(InteractionExpireRequest, given);
  const ref = parseOrFail(InteractionRef, interactionRef);
  const resolution = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, `interactions/${ref}/expire`, request, InteractionResolution, signal),
  );
  const { interaction, outcome, originalRunVersion } = resolution;
  const isAnswer =
    outcome === 'EXPIRED' &&
    interaction.interactionRef === ref &&
    originalRunVersion === request.expectedRunVersion &&
    interaction.executionEpoch === request.executionEpoch &&
    interaction.version === request.interactionVersion + 1;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return resolution;
}

/** Where the run stands after a question was opened. A repeated answer about a run that moved on is refused. */
export function interactionOpenFence(ack: InteractionOpenAck): RunFence {
  const isCurrent =
    ack.interaction.status === 'PENDING' &&
    agreesWithRun({ ...ack, status: 'WAITING_USER', replayed: false });
  ensure(isCurrent, 'VERSION_CONFLICT');
  return { expectedRunVersion: ack.acceptedRunVersion, executionEpoch: ack.executionEpoch };
}

export function interactionResolutionFence(resolution: InteractionResolution): RunFence {
  ensure(agreesWithRun({ ...resolution, replayed: false }), 'VERSION_CONFLICT');
  return { expectedRunVersion: resolution.acceptedRunVersion, executionEpoch: resolution.executionEpoch };
}
