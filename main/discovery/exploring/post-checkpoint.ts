import { randomUUID } from 'node:crypto';
import {
  CheckpointCommand,
  CheckpointReceipt,
} from '../../../shared/contracts/discovery/exploring/discovery-checkpoint.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { fenceAfter } from '../run/run-position.ts';
import type { CommandFence } from '../run/runtime-context.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

/** Where an exploration begins, and why it ends. */
export type Checkpoint =
  | { command: 'ACTIVATE' }
  | { command: 'FINISH_EXPLORATION'; reason: 'DECISION'; requestRef: string }
  | { command: 'FINISH_EXPLORATION'; reason: 'LIMIT_REACHED'; requestRef: null };

export async function postCheckpoint(
  caller: RunCaller,
  checkpoint: Checkpoint,
  fence: CommandFence,
  signal: AbortSignal,
): Promise<CheckpointReceipt> {
  const command = parseOrFail(CheckpointCommand, { ...checkpoint, commandRef: randomUUID(), ...fence });
  const receipt = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'checkpoint', command, CheckpointReceipt, signal),
  );
  const isAnswer =
    receipt.commandRef === command.commandRef &&
    receipt.command === command.command &&
    receipt.originalRunVersion === command.expectedRunVersion &&
    receipt.executionEpoch === command.executionEpoch;
  ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
  return receipt;
}

export const checkpointFence = (receipt: CheckpointReceipt): RunFence => fenceAfter(receipt);
