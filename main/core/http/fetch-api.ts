import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import { hearServiceTime } from '../../../shared/contracts/service-time.ts';
import { joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import { diagnosticFetch } from '../diagnostics/diagnostic-fetch.ts';
import { ownReply } from './own-reply.ts';
import { readBounded } from './read-bounded.ts';

/** Far more than any reply that the main process reads for itself. */
const maxReplyBytes = 1024 * 1024;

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
export async function fetchApi(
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
  const response = await diagnosticFetch(`${serverUrl}${path}`, {
    method,
    headers,
    body: body === undefined ? null : JSON.stringify(body),
    redirect: 'error',
    signal: joinSignals(signal, timeLimit(timeoutMs)),
  });
  hearServiceTime(response.headers.get('date'));
  return ownReply(response);
}

/** The payload of the server's JSON envelope; nothing when the body is something else. */
export async function readData({ body }: Response): Promise<unknown> {
  if (!body) return undefined;
  const bytes = await readBounded(body, maxReplyBytes, () => new Error('The server answered too much'));
  try {
    return JSON.parse(bytes.toString())?.data;
  } catch {
    return undefined;
  }
}
