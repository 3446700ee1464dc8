import { isPassingStatus } from '../../core/http/passing-failure.ts';

/** The service answered properly, but with another status than hoped for. */
export class RejectedRequestError extends Error {
  override readonly name = 'RejectedRequestError';
  readonly status: number;
  /** The service refuses the user or the project, and not only what was asked for. */
  readonly endsAccess: boolean;

  constructor(status: number, endsAccess = status === 401 || status === 403) {
    super('WEB_NATIVE_REQUEST_REJECTED');
    this.status = status;
    this.endsAccess = endsAccess;
  }
}

/** Whether the service has decided. After anything else, silence too, it is worth asking again. */
export const isRefused = (error: unknown): error is RejectedRequestError =>
  error instanceof RejectedRequestError && !isPassingStatus(error.status);
