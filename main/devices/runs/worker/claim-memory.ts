import type { WorkerSelection } from './worker-selection.ts';

/** As long as a server may take to give up a run that it gave away without anybody hearing of it. */
const longestHoldMs = 5 * 60_000;

/** What one process remembers of the runs that it asked for, from one cycle to the next. */
export class ClaimMemory {
  /** Attempts after which the server has heard from the user that their device is free. */
  readonly confirmedForUser = new Set<string>();
  /** Which emulator each start of the worker was for; its selection lasts as long. */
  readonly emulators = new WeakMap<WorkerSelection, string>();
  readonly #lostClaims = new Map<string, number>();

  /** Notes a claim that got no answer: the server may have given away a run that nobody knows here. */
  noteLostClaim(selection: WorkerSelection): void {
    this.#lostClaims.set(keyOf(selection), performance.now());
  }

  /** Whether the server may still hold a device for such a run. */
  mayBeHeld(selection: WorkerSelection): boolean {
    const moment = this.#lostClaims.get(keyOf(selection)) ?? Number.NEGATIVE_INFINITY;
    return performance.now() - moment < longestHoldMs;
  }
}

const keyOf = ({ platform, deviceId }: WorkerSelection) => `${platform} ${deviceId}`;
