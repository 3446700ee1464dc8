import type { z } from 'zod';
import { InteractionRef } from '../../../shared/contracts/discovery/discovery-interaction.ts';
import {
  InteractionExpireRequest,
  InteractionOpenAck,
  InteractionOpenRequest,
  InteractionResolution,
} from '../../../shared/contracts/discovery/interaction-exchange.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { fenceAfter } from '../run/run-position.ts';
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

export function interactionOpenFence(ack: InteractionOpenAck): RunFence {
  ensure(ack.interaction.status === 'PENDING', 'VERSION_CONFLICT');
  return fenceAfter({ ...ack, status: 'WAITING_USER' });
}

export const interactionResolutionFence = (resolution: InteractionResolution): RunFence =>
  fenceAfter(resolution);
