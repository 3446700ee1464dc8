import type { ApiReply } from './api-request.ts';
import type { ApiEnvelope } from './require-data.ts';

/** A request that was refused, or that got no answer: then it has no status. */
export class RequestFailure extends Error {
  override readonly name: string = 'RequestFailure';
  readonly status: number | undefined;
  data: unknown;
  readonly headers: ApiReply['headers'];

  constructor(message?: string, { status, data, headers = {} }: Partial<ApiReply> = {}) {
    super(message);
    this.status = status;
    this.data = data;
    this.headers = headers;
  }
}

/** The user, the screen or the session no longer wants the answer. Nobody is told of it. */
export class RequestCancelled extends RequestFailure {
  override readonly name = 'RequestCancelled';
}

export const isCancelled = (error: unknown): boolean => error instanceof RequestCancelled;

/** The status of the reply that made a request fail; 0 when the computer was offline. */
export const statusOf = (error: unknown): number | undefined =>
  error instanceof RequestFailure ? error.status : undefined;

type Refusal = Partial<ApiEnvelope<unknown>> & { fieldErrors?: Record<string, unknown> };

/** What the service says of its refusal, which is nothing for any other failure. */
export function refusalOf(error: unknown): Refusal {
  const data = error instanceof RequestFailure ? error.data : undefined;
  return typeof data === 'object' && data !== null ? data : {};
}
