import { statusOf } from '../transport/request-failure.ts';

/** Whether the service knows nothing of what was asked for. */
export const isNotFound = (failure: unknown): boolean => statusOf(failure) === 404;
