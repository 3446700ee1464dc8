/** A command that is answered with one of the protocol's own errors. */
export class ServerRefusal extends Error {
  readonly status: number;

  constructor(status: number, error: string) {
    super(error);
    this.status = status;
  }
}
