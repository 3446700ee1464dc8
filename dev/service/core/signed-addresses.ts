import { createHmac, randomBytes } from 'node:crypto';
import type { Clock } from './clock.ts';
import { refuse } from './refusal.ts';

const tenMinutes = 600_000;

/** Addresses that open one thing to whoever holds them, without a token and for a while. */
export class SignedAddresses {
  readonly #clock: Clock;
  readonly #secret = randomBytes(32);

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  /** What the address carries after its `?`. */
  sign(thing: string, lifetime = tenMinutes): string {
    const until = String(this.#clock.now() + lifetime);
    return `until=${until}&proof=${this.#proof(thing, until)}`;
  }

  check(thing: string, { until, proof }: Record<string, string | undefined>): void {
    const valid = until && proof === this.#proof(thing, until) && Number(until) > this.#clock.now();
    if (!valid) refuse(403, 'api.error.file.accessDenied');
  }

  #proof(thing: string, until: string): string {
    return createHmac('sha256', this.#secret).update(`${until} ${thing}`).digest('base64url');
  }
}
