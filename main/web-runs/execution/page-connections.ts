import type { LocalWebBoundaryCode } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { RunControl } from './run-control.ts';

/**
 * Knows whether the present page got all that it asked for. If it did not, what is missing on it may be the fault of the
 * network, and no finding about the site.
 */
export class PageConnections {
  readonly #control: Pick<RunControl, 'assertAuthority'>;
  readonly #countSilences: () => number;
  #failure: LocalWebBoundaryCode | undefined;

  constructor(control: Pick<RunControl, 'assertAuthority'>, countSilences = () => 0) {
    this.#control = control;
    this.#countSilences = countSilences;
  }

  /** What the present page has met first. */
  get failure(): LocalWebBoundaryCode | undefined {
    return this.#failure;
  }

  readonly noteFailure = (code: LocalWebBoundaryCode): void => {
    this.#failure ??= code;
  };

  /** Another page is on its way. */
  beginPage(): void {
    this.#failure = undefined;
  }

  /** Lets a request of the page go on. One that had to wait for a silent service may come too late for the script. */
  readonly assertActive = async (): Promise<void> => {
    const before = this.#countSilences();
    await this.#control.assertAuthority('PAGE');
    if (this.#countSilences() !== before) this.noteFailure('NETWORK_TIMEOUT');
  };
}
