import { join } from 'node:path';
import { AgentAuthError } from '../../../../shared/contracts/channels/agent-auth-error.ts';
import { isAgentBusy } from '../../../core/agent/agent-executions.ts';
import type { AgentRegistry } from '../../../core/agent/agent-registry.ts';
import { joinSignals } from '../../../core/cancellation/cancellation.ts';
import type { OsCipher } from '../../../core/storage/os-cipher.ts';
import { openOutbox } from '../outbox/open-outbox.ts';
import { outboxFileName } from '../outbox/outbox-file-name.ts';
import { passingFailureOf } from './passing-failure.ts';
import { type OnClaim, WorkerCycle, type WorkerServices } from './worker-cycle.ts';
import { blocked, type WorkerCycleResult, waitingFor } from './worker-cycle-result.ts';
import type { WorkerSelection } from './worker-selection.ts';

export type WorkerCycleOptions = WorkerServices & {
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  /** Encrypts the screenshots that wait for their upload. */
  artifactCipher: OsCipher;
  /** Told of an outbox whose results are lost. */
  onLost?: (fileName: string) => void;
};

/** Delivers what earlier runs left behind, then takes at most one run and carries it out. */
export async function runWorkerCycle(
  options: WorkerCycleOptions,
  selection: WorkerSelection,
  onClaim: OnClaim,
  stopped: AbortSignal,
): Promise<WorkerCycleResult> {
  try {
    return await options.agentRegistry.withExecutionCredential(async (credential, withdrawn) => {
      const signal = joinSignals(stopped, withdrawn);
      const { deviceId, platform } = selection;
      const fileName = outboxFileName(credential, platform, deviceId);
      const { serverUrl, userId, agentId } = credential;
      const outbox = await openOutbox(
        join(options.outboxFolder, fileName),
        { serverUrl, userId, agentId },
        { artifactCipher: options.artifactCipher, onLost: options.onLost },
      );
      try {
        const cycle = new WorkerCycle(options, { credential, selection, signal }, outbox, fileName);
        const result = await cycle.run(onClaim);
        outbox.pruneSent();
        return result;
      } catch (error) {
        if (signal.aborted) return { status: 'stopped' };
        throw error;
      } finally {
        outbox.close();
      }
    });
  } catch (error) {
    // Such as a web test, which holds the agent to its end: there will be other moments to look for runs.
    if (isAgentBusy(error)) return { status: 'idle' };
    if (error instanceof AgentAuthError) return blocked(error.code);
    const passing = passingFailureOf(error);
    if (passing) return waitingFor(passing);
    throw error;
  }
}
