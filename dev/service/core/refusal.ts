import api from '../../../shared/catalogs/api.json' with { type: 'json' };
import type { DiscoveryErrorReply } from '../../../shared/contracts/discovery/discovery-error-reply.ts';

export type RefusalKey = Extract<keyof typeof api, `api.error.${string}`>;

type Details = {
  title?: string;
  message?: string;
  fieldErrors?: Record<string, string>;
  /** What the routes of app discovery add. */
  error?: DiscoveryErrorReply['error'];
};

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

  /** The message is for clients that do not know the key; some screens show nothing else. */
  get envelope() {
    const message = api[this.key].en;
    return { code: this.status, data: null, messageKey: this.key, message, ...this.details };
  }
}

export function refuse(status: number, key: RefusalKey, details?: Details): never {
  throw new Refusal(status, key, details);
}
