import { isTimeLimit } from '../cancellation/cancellation.ts';

/** Whether a server with this status is busy or broken, not opposed: the same request may succeed later. */
export const isPassingStatus = (status: number): boolean => status >= 500 || status === 408 || status === 429;

/** What `fetch` and the body of its reply fail with when the connection does, or when the answer takes too long. */
export const isBrokenConnection = (error: unknown): boolean =>
  error instanceof TypeError || isTimeLimit(error);
