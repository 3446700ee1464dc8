import {
  AGENT_REVOKED_KEY,
  type AgentAuthFailureCode,
} from '../../../../shared/contracts/channels/agent-auth-error.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import { fetchAsAgent, readAgentAuthFailure } from '../../../core/agent/fetch-as-agent.ts';
import { readData } from '../../../core/http/fetch-api.ts';
import { outsideFetch } from '../../../core/http/outside-fetch.ts';
import { ownReply } from '../../../core/http/own-reply.ts';
import { isPassingStatus } from '../../../core/http/passing-failure.ts';

const requestLimitMs = 5000;

/** What came of a request. One without an answer may have been carried out, and can be sent again. */
export type AgentReply = { outcome: 'answered'; data: unknown } | { outcome: 'refused' | 'unanswered' };

/** The worker's way to the server, until the server refuses the agent itself. From then on nothing is sent any more. */
export class AgentClient {
  readonly #credential: Pick<ExecutionCredential, 'serverUrl' | 'token'>;
  readonly #onRefused: () => void;
  #refusal: AgentAuthFailureCode | undefined;

  constructor(credential: Pick<ExecutionCredential, 'serverUrl' | 'token'>, onRefused: () => void) {
    this.#credential = credential;
    this.#onRefused = onRefused;
  }

  /** Why the server accepts this agent no longer. */
  get refusal(): AgentAuthFailureCode | undefined {
    return this.#refusal;
  }

  async post(path: string, body: object, signal?: AbortSignal): Promise<AgentReply> {
    if (this.#refusal) return { outcome: 'refused' };
    try {
      const call = { method: 'POST', body, signal, timeoutMs: requestLimitMs } as const;
      const response = await fetchAsAgent(this.#credential, path, call);
      if (response.ok) {
        const data = await readData(response);
        // Somebody else on the way has answered, such as a hotel's network that wants a login.
        return data === undefined ? { outcome: 'unanswered' } : { outcome: 'answered', data };
      }
      await this.#hearRefusal(response);
      return { outcome: isPassingStatus(response.status) ? 'unanswered' : 'refused' };
    } catch {
      return { outcome: 'unanswered' };
    }
  }

  /** `fetch` for uploads. If the server refuses the agent during one, this client stops too. */
  readonly fetch: typeof fetch = async (request, options) => {
    const response = ownReply(await outsideFetch(request, options));
    const { status } = response;
    if (status !== 401 && status !== 403) return response;
    await this.#hearRefusal(response);
    const messageKey = this.#refusal === 'AGENT_REVOKED' ? AGENT_REVOKED_KEY : 'api.error.forbidden';
    return Response.json({ messageKey }, { status });
  };

  /** The status alone stops the worker at once, as the body of the reply may come slowly or never. */
  async #hearRefusal(response: Response): Promise<void> {
    if (response.status === 401 || response.status === 403) this.#retire('AGENT_AUTH_REJECTED');
    const refusal = await readAgentAuthFailure(response);
    if (refusal) this.#retire(refusal);
  }

  #retire(refusal: AgentAuthFailureCode): void {
    if (!this.#refusal || refusal === 'AGENT_REVOKED') this.#refusal = refusal;
    this.#onRefused();
  }
}
