import { setTimeout as wait } from 'node:timers/promises';
import { AgentFailure } from '../../core/agent/agent-failure.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isUnanswered } from '../../core/http/send-again.ts';
import { ensure } from './ensure.ts';
import type { AgentLender } from './run-hooks.ts';

const pauseMs = 1000;

const isTaken = (error: unknown) => error instanceof Error && error.message === 'AGENT_EXECUTION_BUSY';
/** Whether the service has failed at the question whether it admits the agent. */
const isUndecided = (error: unknown) => error instanceof AgentFailure && error.code === 'REQUEST_FAILED';

/**
 * Lends the agent as soon as the service admits it and nothing else works in its name. A run that exists already must
 * not fail because of that. The task begins only once, and what it fails with is passed on.
 */
export const lendWhenFree = (agentLender: AgentLender, signal: AbortSignal): AgentLender => ({
  async withExecutionCredential<Result>(
    task: Parameters<typeof agentLender.withExecutionCredential<Result>>[0],
  ) {
    const begun: { work?: Promise<Result> } = {};
    while (!begun.work) {
      try {
        await agentLender.withExecutionCredential(async (...agent) => {
          begun.work = task(...agent);
          await begun.work.catch(() => {});
        });
        ensure(begun.work !== undefined, 'INTERNAL_ERROR');
      } catch (error) {
        signal.throwIfAborted();
        if (!isUnanswered(error) && !isTaken(error) && !isUndecided(error)) throw error;
        await raceAbort(signal, () => wait(pauseMs));
      }
    }
    return begun.work;
  },
});
