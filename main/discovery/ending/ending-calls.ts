import {
  RecoveryCheckReply,
  type SettleCommand,
  type SettleReceipt,
} from '../../../shared/contracts/discovery/recovery-operations.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';
import { reportSessionCleanup, settleRun } from './settle-run.ts';

/** The calls that end a run at the service, made either by its agent or in the user's name. */
export type EndingCalls = {
  check: (fence: RunFence, signal: AbortSignal) => Promise<RecoveryCheckReply>;
  settle: (command: SettleCommand, signal: AbortSignal) => Promise<SettleReceipt>;
  cleanup: (fence: RunFence, signal: AbortSignal) => Promise<{ sequence: number }>;
};

export const userCalls = (control: Pick<DiscoveryRunControl, 'scope' | 'stopRecovery'>): EndingCalls => ({
  check: (payload, signal) => control.stopRecovery({ operation: 'CHECK', payload }, signal),
  settle: ({ errorCode: _none, ...command }, signal) =>
    control.stopRecovery({ operation: 'SETTLE', payload: { ...command, errorCode: null } }, signal),
  cleanup: (fence, signal) => {
    const payload = { projectId: control.scope.projectId, ...fence, sessionCleanupConfirmed: true } as const;
    return control.stopRecovery({ operation: 'CLEANUP', payload }, signal);
  },
});

export const agentCalls = (caller: RunCaller, projectId: string): EndingCalls => ({
  check: (fence, signal) => postToRun(caller, 'recovery', fence, RecoveryCheckReply, signal),
  settle: (command, signal) => settleRun(caller, command, signal),
  cleanup: (fence, signal) =>
    reportSessionCleanup(caller, { projectId, ...fence, sessionCleanupConfirmed: true }, signal),
});
