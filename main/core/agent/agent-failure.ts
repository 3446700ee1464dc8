import type { AgentErrorCode, AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import { RevocationJournalUnavailable } from './agent-revocation-journal.ts';

type KnownAgent = { agentId: string; name: string };

/** Why this computer cannot work as an agent, and which agent stands in the way if one does. */
export class AgentFailure extends Error {
  readonly code: AgentErrorCode;
  readonly agent: KnownAgent | undefined;

  constructor(code: AgentErrorCode, agent?: KnownAgent) {
    super(code);
    this.code = code;
    // Callers hand over whole credentials; the token must not travel with an error.
    this.agent = agent && { agentId: agent.agentId, name: agent.name };
  }
}

/** The server's refusal of an agent, or whatever else went wrong with its request. */
export function refusedAgent({ status }: Response, agent: KnownAgent): AgentFailure {
  return new AgentFailure(status === 401 || status === 403 ? 'ACCESS_DENIED' : 'REQUEST_FAILED', agent);
}

export function failedState(error: unknown): AgentState {
  const { code, agent } = error instanceof AgentFailure ? error : new AgentFailure(codeOf(error));
  return { status: 'error', error: code, projectIds: [], ...agent };
}

function codeOf(error: unknown): AgentErrorCode {
  return error instanceof RevocationJournalUnavailable ? 'LOCAL_STORAGE_FAILED' : 'REQUEST_FAILED';
}
