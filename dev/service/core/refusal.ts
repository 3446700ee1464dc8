import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';

export type RefusalKey = Extract<MessageKey, `api.error.${string}`>;

type Details = { title?: string; message?: string; fieldErrors?: Record<string, string> };

/** Thrown anywhere in a route; the request then changes nothing and answers with this status and key. */
export class Refusal extends Error {
  readonly status: number;
  readonly key: RefusalKey;
  readonly details: Details;

  constructor(status: number, key: RefusalKey, details: Details = {}) {
    super(`${status} ${key}`);
    this.status = status;
    this.key = key;
    this.details = details;
  }

  get envelope() {
    return { code: this.status, data: null, messageKey: this.key, ...this.details };
  }
}

export function refuse(status: number, key: RefusalKey, details?: Details): never {
  throw new Refusal(status, key, details);
}
