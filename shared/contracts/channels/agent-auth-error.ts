import type { WorkerBlockedReason } from '../mobile-runs/worker-state.ts';

export type AgentAuthFailureCode = Extract<WorkerBlockedReason, 'AGENT_REVOKED' | 'AGENT_AUTH_REJECTED'>;

/** The service no longer accepts this computer's agent. */
export class AgentAuthError extends Error {
  override readonly name = 'AgentAuthError';
  readonly code: AgentAuthFailureCode;

  constructor(code: AgentAuthFailureCode, options?: ErrorOptions) {
    super(code, options);
    this.code = code;
  }
}

export const AGENT_REVOKED_KEY = 'api.error.mobileAgent.revoked';

/** Tells from a refusal whether the agent itself was refused; null when something else failed. */
export function agentAuthFailure(status: number, messageKey: string | null): AgentAuthFailureCode | null {
  if (status !== 401 && status !== 403) return null;
  return status === 403 && messageKey === AGENT_REVOKED_KEY ? 'AGENT_REVOKED' : 'AGENT_AUTH_REJECTED';
}
