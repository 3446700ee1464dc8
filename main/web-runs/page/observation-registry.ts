import { randomUUID } from 'node:crypto';
import type { Locator, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import { type Meaning, resolveLocator } from './resolve-locator.ts';

export type Observation = { ref: string; revision: number };

const mostReferences = 1000;

/** Names what was seen on a page, for as long as the page stands. */
export class ObservationRegistry {
  readonly #page: Page;
  readonly #references = new Map<string, { selector: WebLocator; revision: number }>();
  #revision = 0;

  constructor(page: Page) {
    this.#page = page;
  }

  get revision(): number {
    return this.#revision;
  }

  invalidate(): void {
    this.#revision += 1;
    this.#references.clear();
  }

  observe(locator: WebLocator): Observation {
    const observation = { ref: randomUUID(), revision: this.#revision };
    this.#references.set(observation.ref, { selector: { ...locator }, revision: this.#revision });
    const [oldest] = this.#references.keys();
    if (this.#references.size > mostReferences && oldest) this.#references.delete(oldest);
    return observation;
  }

  async resolve({ ref, revision }: Observation, meaning?: Meaning): Promise<Locator> {
    const reference = this.#references.get(ref);
    if (reference?.revision !== revision || revision !== this.#revision) {
      throw new LocalWebBoundaryError('STALE_OBSERVATION');
    }
    return resolveLocator(this.#page, reference.selector, meaning);
  }
}
