import type { ApiMethod } from '../../../shared/contracts/api-proxy.ts';
import { joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import { diagnosticFetch } from '../diagnostics/diagnostic-fetch.ts';

/** Proves to the server which agent of this computer acts for the user. */
export type AgentRequestHeaders = { agentToken: string; targetProof: string; executionToken?: string };

export type ApiCall = {
  method: ApiMethod;
  body?: unknown;
  token?: string;
  signal?: AbortSignal | undefined;
  timeoutMs?: number;
  agent?: AgentRequestHeaders | undefined;
};

/** Sends a request to the server; the time limit also covers reading the reply. */
export function fetchApi(
  serverUrl: string,
  path: string,
  { method, body, token, signal, timeoutMs = 10_000, agent }: ApiCall,
): Promise<Response> {
  const headers: Record<string, string> = { 'Content-Type': 'application/json' };
  if (token) headers.Authorization = `Bearer ${token}`;
  if (agent) {
    headers['x-vostrel-agent-token'] = agent.agentToken;
    headers['x-vostrel-target-proof'] = agent.targetProof;
    if (agent.executionToken) headers['x-vostrel-run-proof'] = agent.executionToken;
  }
  return diagnosticFetch(`${serverUrl}${path}`, {
    method,
    headers,
    body: body === undefined ? null : JSON.stringify(body),
    redirect: 'error',
    signal: joinSignals(signal, timeLimit(timeoutMs)),
  });
}

/** The payload of the server's JSON envelope; nothing when the body is something else. */
export async function readData(response: Response): Promise<unknown> {
  const text = await response.text();
  try {
    return JSON.parse(text)?.data;
  } catch {
    return undefined;
  }
}
