import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  CleanupReportReceipt,
  CleanupReportRequest,
  SettleCommand,
  SettleReceipt,
} from '../../../shared/contracts/discovery/recovery-operations.ts';
import { codeOf } from '../../core/diagnostics/request-log.ts';
import { readEnvelope } from '../../core/http/read-envelope.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { postToRun, type RunCaller, sendToRun } from '../service/post-to-run.ts';

/** Tells the service how a session has ended, once nothing of it is left on the device. */
export async function settleRun(
  caller: RunCaller,
  given: SettleCommand,
  signal: AbortSignal,
): Promise<SettleReceipt> {
  const command = parseOrFail(SettleCommand, given);
  const receipt = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'settle', command, SettleReceipt, signal),
  );
  ensure(answersSettle(receipt, command), 'PROTOCOL_UNSUPPORTED');
  return receipt;
}

export const answersSettle = (receipt: SettleReceipt, command: SettleCommand) =>
  receipt.commandRef === command.commandRef &&
  receipt.originalRunVersion === command.expectedRunVersion &&
  receipt.originalExecutionEpoch === command.executionEpoch;

const largestReply = 16_384;
const codesByStatus: Partial<Record<number, DiscoveryErrorCode>> = {
  401: 'SESSION_EXPIRED',
  403: 'FORBIDDEN',
  404: 'RUN_NOT_FOUND',
  409: 'VERSION_CONFLICT',
};

/** Reports that a finished run has left the device. Fails unless the service confirms it. */
export async function reportSessionCleanup(
  caller: RunCaller,
  given: CleanupReportRequest,
  signal: AbortSignal,
): Promise<CleanupReportReceipt> {
  const request = parseOrFail(CleanupReportRequest, given);
  const response = await sendToRun(caller, 'cleanup', JSON.stringify(request), signal);
  if (response.status !== 200) {
    await response.body?.cancel();
    throw new DiscoveryContractError(codesByStatus[response.status] ?? 'INTERNAL_ERROR');
  }
  const receipt = await readEnvelope(response, largestReply).then(
    ({ data }) => CleanupReportReceipt.safeParse(data).data,
    (error) => {
      if (codeOf(error) !== 'PROTOCOL_UNSUPPORTED') throw error;
    },
  );
  ensure(receipt?.runId === caller.runId, 'LEASE_LOST');
  return receipt;
}
