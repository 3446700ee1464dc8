import { isTimeLimit } from '../cancellation/cancellation.ts';

/** Whether a server with this status is busy or broken, not opposed: the same request may succeed later. */
export const isPassingStatus = (status: number): boolean => status >= 500 || status === 408 || status === 429;

/**
 * Whether `fetch` or the body of its reply failed because the connection did. It tells what broke as the cause; a slip
 * in our own code is a `TypeError` without one, and must be neither tried again nor blamed on the network.
 */
export const isConnectionError = (error: unknown): boolean =>
  error instanceof TypeError && (error.cause !== undefined || error.message === 'terminated');

/** As `isConnectionError`, or the answer took too long. */
export const isBrokenConnection = (error: unknown): boolean => isConnectionError(error) || isTimeLimit(error);
