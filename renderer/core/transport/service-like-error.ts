import { RequestFailure } from './request-failure.ts';

/** A failure of the main process that reads like one of the service, so that the same dialogs explain it. */
export const serviceLikeError = (message: string, status: number, data: unknown): RequestFailure =>
  new RequestFailure(message, { status, data });
