/** The service answered properly, but with another status than hoped for. */
export class RejectedRequestError extends Error {
  override readonly name = 'RejectedRequestError';
  readonly status: number;

  constructor(status: number) {
    super('WEB_NATIVE_REQUEST_REJECTED');
    this.status = status;
  }
}
