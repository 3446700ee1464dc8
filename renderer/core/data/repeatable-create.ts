import { useState } from 'react';

type Pending = { fingerprint: string; key: string };

/**
 * Keeps the idempotency key of a create while the same content is sent again, so that a create whose reply was
 * lost happens once. Changed content gets a new key, as the service refuses a known key with other content.
 */
export class RepeatableCreate {
  #pending: Pending | undefined;

  /** Calls `create` with the body and its key, and forgets the key once that has succeeded. */
  async send<Body extends object, Result>(
    body: Body,
    create: (body: Body & { idempotencyKey: string }) => Promise<Result>,
  ): Promise<Result> {
    const fingerprint = JSON.stringify(body);
    const pending =
      this.#pending?.fingerprint === fingerprint ? this.#pending : { fingerprint, key: crypto.randomUUID() };
    this.#pending = pending;
    const result = await create({ ...body, idempotencyKey: pending.key });
    if (this.#pending === pending) this.forget();
    return result;
  }

  /** For a form that is opened anew: the same content is then meant as another record. */
  forget(): void {
    this.#pending = undefined;
  }
}

/** One form's `RepeatableCreate`. */
export function useRepeatableCreate(): RepeatableCreate {
  return useState(() => new RepeatableCreate())[0];
}
