import { setTimeout as wait } from 'node:timers/promises';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { isAgentBusy } from '../../core/agent/agent-executions.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { WithAgent } from './web-run-user-control.ts';

const pauseMs = 100;
/** Longer than the phone worker takes to ask for work. */
const patienceMs = 30_000;

type AgentLender = {
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  /** Whether something works in the agent's name for which nobody should wait. */
  isTaken: () => boolean;
};

/** Only one task at a time has the agent. The phone worker takes it for a moment each time it asks for work. */
export const lendAgent =
  ({ agentRegistry, isTaken }: AgentLender): WithAgent =>
  async (task, signal) => {
    const deadline = performance.now() + patienceMs;
    for (;;) {
      try {
        return await agentRegistry.withExecutionCredential(task);
      } catch (error) {
        if (!isAgentBusy(error)) throw error;
        if (isTaken() || performance.now() > deadline) {
          throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY', { cause: error });
        }
      }
      await raceAbort(signal, () => wait(pauseMs));
    }
  };
