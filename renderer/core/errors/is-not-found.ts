import { isAxiosError } from 'axios';

/** Whether the service knows nothing of what was asked for. */
export const isNotFound = (failure: unknown): boolean =>
  isAxiosError(failure) && failure.response?.status === 404;
