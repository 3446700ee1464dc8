import {
  type AgentAuthFailureCode,
  agentAuthFailure,
} from '../../../shared/contracts/channels/agent-auth-error.ts';
import { timeLimit } from '../cancellation/cancellation.ts';
import { type ApiCall, fetchApi } from '../http/fetch-api.ts';
import { readBounded } from '../http/read-bounded.ts';
import type { ExecutionCredential } from './agent-credential.ts';

/** Sends a request in the agent's own name; `path` counts from `/api/mobile-automation/`. */
export function fetchAsAgent(
  { serverUrl, token }: Pick<ExecutionCredential, 'serverUrl' | 'token'>,
  path: string,
  call: Omit<ApiCall, 'token' | 'agent'>,
): Promise<Response> {
  return fetchApi(serverUrl, `/api/mobile-automation/${path}`, { ...call, token });
}

/** Tells from a reply whether the server refuses the agent itself. Ends the reply. */
export async function readAgentAuthFailure(response: Response): Promise<AgentAuthFailureCode | null> {
  const { status, body } = response;
  if (status !== 401 && status !== 403) {
    await body?.cancel();
    return null;
  }
  return agentAuthFailure(status, await readMessageKey(body));
}

/** A reply that is too long or too slow counts as one without a key: the status still says enough. */
async function readMessageKey(body: Response['body']): Promise<string | null> {
  if (!body) return null;
  try {
    const limited = body.pipeThrough(new TransformStream(), { signal: timeLimit(2000) });
    const bytes = await readBounded(limited, 4096, () => new Error('Refusal too long'));
    return JSON.parse(bytes.toString()).messageKey ?? null;
  } catch {
    return null;
  }
}
