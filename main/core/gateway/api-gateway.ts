import { randomBytes } from 'node:crypto';
import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { apiRouteTimeoutMs } from '../http/api-route-timeout.ts';
import { fetchApi } from '../http/fetch-api.ts';
import type { SessionKeeper } from '../session/session-keeper.ts';
import type { UserSession } from '../session/user-session.ts';
import { isAiRoute, isDraftRoute, unansweredAiReply, unreadableAiReply } from './ai-fallback-reply.ts';
import { type CheckedApiRequest, checkApiRequest } from './check-api-request.ts';
import { copyHeaders, readDraftStream, readEvidence, readJson } from './read-api-reply.ts';
import { RequestSlots } from './request-slots.ts';

const maxRequests = 8;

type OnProgress = (text: string) => void;

/** Sends the pages' requests in the user's name; the pages never hold his token. */
export class ApiGateway {
  readonly #session: UserSession;
  readonly #keeper: SessionKeeper;
  readonly #requests = new Map<string, AbortController>();
  readonly #slots = new RequestSlots(maxRequests);

  constructor(session: UserSession, keeper: SessionKeeper) {
    this.#session = session;
    this.#keeper = keeper;
  }

  /**
   * A page names its request, and limits itself to fewer than there are slots. Uploads and the application's own calls
   * have no name, and wait for a slot.
   */
  async requestApi(request: ApiProxyRequest, onProgress?: OnProgress): Promise<ApiProxyReply> {
    const checked = checkApiRequest(request, this.#session.serverUrl);
    const { requestId = `main-${randomBytes(16).toString('hex')}` } = request;
    if (!/^[\w-]{16,100}$/.test(requestId) || this.#requests.has(requestId)) {
      throw new Error('Invalid or duplicate request ID');
    }
    if (request.requestId && this.#slots.isFull) throw new Error('Too many desktop API requests');

    const controller = this.#session.transfers.begin();
    this.#requests.set(requestId, controller);
    try {
      await this.#slots.take(controller.signal);
      try {
        return await this.#send(request, checked, controller, onProgress);
      } finally {
        this.#slots.release();
      }
    } catch (error) {
      const isOwnFailure = isAiRoute(checked.route) && !controller.signal.aborted;
      const reply = isOwnFailure ? unansweredAiReply(error) : undefined;
      if (reply) return reply;
      throw error;
    } finally {
      this.#requests.delete(requestId);
      this.#session.transfers.end(controller);
    }
  }

  cancelApiRequest(requestId: string): void {
    this.#requests.get(requestId)?.abort();
  }

  async #send(
    { path, body }: ApiProxyRequest,
    checked: CheckedApiRequest,
    controller: AbortController,
    onProgress?: OnProgress,
  ): Promise<ApiProxyReply> {
    const session = this.#session;
    const { route, method, isBinary } = checked;
    const { signal } = controller;

    const fresh = await this.#keeper.freshRecord();
    if (!fresh) throw new Error('Desktop login required');
    if (signal.aborted) throw new Error('Desktop API request cancelled');

    const timeoutMs = apiRouteTimeoutMs(route, method, isBinary);
    const { response, record } = await this.#keeper.send(fresh, (token) =>
      fetchApi(session.serverUrl, path, { method, body, token, signal, timeoutMs }),
    );
    const { status } = response;
    if (status === 401) {
      // The end of the session cancels all transfers, but this page still has to hear why.
      session.transfers.end(controller);
      if (session.expireIfRefused(status, record)) return readReply(response, checked);
      await response.body?.cancel();
      throw new Error('Desktop account changed during request');
    }

    const reply = await readReply(response, checked, (text) => {
      if (signal.aborted || !session.isCurrentLogin(record)) {
        throw new Error('Desktop account changed or request cancelled');
      }
      onProgress?.(text);
    });
    if (signal.aborted) throw new Error('Desktop API request cancelled');
    if (!session.isCurrentLogin(record)) throw new Error('Desktop account changed during request');
    return reply;
  }
}

async function readReply(
  response: Response,
  { route, method, isBinary }: CheckedApiRequest,
  onText: OnProgress = () => {},
): Promise<ApiProxyReply> {
  const { status, ok } = response;
  const headers = copyHeaders(response);
  if (isBinary && ok) return { status, data: await readEvidence(response), headers };
  if (status === 204) return { status, data: undefined, headers };

  const isStream = ok && headers['content-type']?.startsWith('application/x-ndjson');
  const isDraft = method === 'POST' && isDraftRoute(route);
  if (isStream && isDraft) return { status, data: await readDraftStream(response, onText), headers };

  try {
    return { status, data: await readJson(response), headers };
  } catch (error) {
    if (!(error instanceof SyntaxError) || !isAiRoute(route)) throw error;
    return { ...unreadableAiReply(response), headers };
  }
}
