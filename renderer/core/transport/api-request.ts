import type { ApiMethod, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';

export type ApiRequest = {
  method: ApiMethod;
  /** Below the service's "/api". */
  path: string;
  /** Absent values are left out. */
  query?: Record<string, unknown>;
  body?: unknown;
  responseType?: ApiProxyRequest['responseType'];
  signal?: AbortSignal;
  /** Never repeats the request, whatever the failure. */
  skipRetry?: boolean;
  /** Receives the whole text that a streamed reply has brought so far. */
  onTextProgress?: (text: string) => void;
};

export type ApiReply = { status: number; data: unknown; headers: Record<string, string | undefined> };

/** Gives the reply of a request that went well; any other fails. */
export type SendRequest = (request: ApiRequest) => Promise<ApiReply>;

/** Repeats a name for each value of a list and keeps empty texts, as the gateway takes a query in this form only. */
export function writePath({ path, query = {} }: ApiRequest): string {
  const written = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item !== undefined && item !== null) written.append(name, String(item));
    }
  }
  return `/api${path}${written.size > 0 ? `?${written}` : ''}`;
}
