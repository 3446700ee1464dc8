import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import { isTimeLimit } from '../cancellation/cancellation.ts';
import { isConnectionError } from '../http/passing-failure.ts';

const aiRoute = /^\/api\/projects\/[\w-]{1,200}\/ai-testcase-(drafts|analysis)$/;

export function isDraftRoute(route: string): boolean {
  return isAiRoute(route) && route.endsWith('drafts');
}

/** Model routes fail more often than others: their pages get a reply that they can show. */
export function isAiRoute(route: string): boolean {
  return aiRoute.test(route);
}

/** For a reply that is no JSON, such as the error page of a server in between. */
export function unreadableAiReply({ status, headers }: Response): Pick<ApiProxyReply, 'status' | 'data'> {
  console.warn('Desktop AI response is not JSON', status, headers.get('content-type'));
  const messageKey = status >= 500 ? 'api.error.ai.unavailable' : 'api.error.ai.invalidResponse';
  return refusal(status >= 400 ? status : 502, messageKey);
}

/** For a request that got no reply; nothing when it failed for another reason. */
export function unansweredAiReply(error: unknown): ApiProxyReply | undefined {
  if (isTimeLimit(error)) return { ...refusal(504, 'api.error.ai.timeout'), headers: {} };
  if (isConnectionError(error)) return { ...refusal(503, 'api.error.ai.unavailable'), headers: {} };
  return undefined;
}

function refusal(status: number, messageKey: string) {
  return { status, data: { code: status, data: null, messageKey } };
}
