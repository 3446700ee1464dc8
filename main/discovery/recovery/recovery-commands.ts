/*
 * Sends the three commands that bring a left run back to life and refuses any answer that does not
 * belong to the command. Each function checks the command's shape before sending, posts it for the
 * caller's run, and compares the identifying fields of the reply with what was sent. A recovery
 * receipt is then turned into the fence, the version and epoch from which the run goes on, and
 * postResumeRuntime reserves the run at exactly that position.
 */
import {
  ExplorationResumeCommand,
  ExplorationResumeReceipt,
  InteractionResolutionReceipt,
  ResumeReservationCommand,
  ResumeReservationReply,
  WaitingResumeCommand,
} from '../../../shared/contracts/discovery/discovery-resume.ts';
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { fenceAfter } from '../run/run-position.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

/** Ends whatever the dead session has left open at the service; the run begins a new epoch. */
export async function postExplorationRecovery(
  caller: RunCaller,
  projectId: string,
  given: ExplorationResumeCommand,
  signal: AbortSignal,
): Promise<ExplorationResumeReceipt> {
  const command = parseOrFail(ExplorationResumeCommand, given);
  const receipt = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'exploration-recovery', command, ExplorationResumeReceipt, signal),
  );
  // The receipt names the position the run had before the recovery, so it is compared with the
  // version and epoch in the command, also when the command is a repeat.
  const isAnswer =
    receipt.projectId === projectId &&
    receipt.runId === caller.runId &&
    receipt.commandRef === command.commandRef &&
    receipt.originalRunVersion === command.expectedRunVersion &&
    receipt.originalExecutionEpoch === command.executionEpoch;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return receipt;
}

/** Answers a question that was open when the application ended; the run begins a new epoch. */
export async function postWaitingRecovery(
  caller: RunCaller,
  projectId: string,
  given: WaitingResumeCommand,
  signal: AbortSignal,
): Promise<InteractionResolutionReceipt> {
  const command = parseOrFail(WaitingResumeCommand, given);
  const reply = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'waiting-recovery', command, InteractionResolutionReceipt, signal),
  );
  const { interaction, status, outcome, action, originalRunVersion } = reply.resolution;
  // Answering raises the interaction's version by one: an answer to version 1 must come back as 2.
  // An expired question may carry another action than the user's, as time decided it; otherwise
  // the action must be the one sent.
  const isAnswer =
    reply.projectId === projectId &&
    reply.runId === caller.runId &&
    reply.commandRef === command.commandRef &&
    originalRunVersion === command.answer.expectedRunVersion &&
    interaction.interactionRef === command.interactionRef &&
    interaction.executionEpoch === command.executionEpoch &&
    interaction.version === command.answer.interactionVersion + 1 &&
    status !== 'CANCEL_REQUESTED' &&
    (outcome === 'EXPIRED' || action === command.answer.action);
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return reply;
}

/** Reserves the run once more, at the position to which a recovery has brought it. */
export async function postResumeRuntime(
  caller: RunCaller,
  selection: DiscoverySelection,
  given: ResumeReservationCommand,
  signal: AbortSignal,
): Promise<ResumeReservationReply> {
  const command = parseOrFail(ResumeReservationCommand, given);
  // Taken before the request, so the time spent on the way counts against what is left.
  const startedAt = performance.now();
  const reply = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'resume-runtime', command, ResumeReservationReply, signal),
  );
  const { run, agentId, deviceKeySnapshot } = reply.reservation;
  // The version and epoch must equal those of the command: the reservation itself may not have
  // moved the run.
  const isAnswer =
    reply.commandRef === command.commandRef &&
    reply.purpose === command.purpose &&
    reply.interactionRef === command.interactionRef &&
    run.runId === caller.runId &&
    run.projectId === selection.projectId &&
    agentId === selection.agentId &&
    deviceKeySnapshot === selection.deviceKeySnapshot &&
    run.packageSnapshot === selection.packageSnapshot &&
    run.platform === selection.platform &&
    run.version === command.expectedRunVersion &&
    run.executionEpoch === command.executionEpoch &&
    run.selectedModel === command.selectedModel;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  // With 5000 ms remaining and 1200.3 ms spent, 5000 - 1201 leaves 3799. Rounding up keeps the
  // estimate from being too generous, and exactly 0 is refused. The reply goes back with its own
  // figure, not the reduced one.
  const leftMs = reply.remainingActiveMs - Math.ceil(performance.now() - startedAt);
  ensure(leftMs > 0, 'QUOTA_EXCEEDED');
  return reply;
}

export const explorationRecoveryFence = (receipt: ExplorationResumeReceipt): RunFence => fenceAfter(receipt);

/**
 * The status tells the caller which way the run goes on: PREPARING or FINALIZING.
 */
export function waitingRecoveryFence({
  resolution,
}: InteractionResolutionReceipt): RunFence & { status: 'PREPARING' | 'FINALIZING' } {
  const { status } = resolution;
  // Also narrows the type, so that a cancelled run cannot be passed on as one to continue.
  ensure(status !== 'CANCEL_REQUESTED', 'VERSION_CONFLICT');
  return { ...fenceAfter(resolution), status };
}
