import type { HelperCleanupItem } from '../../../shared/contracts/devices/android-helpers.ts';
import { readAgain } from '../tools/read-again.ts';
import { cleanUpHelpers, type HelperCleanup } from './clean-up-helpers.ts';
import type { HelperDevice } from './helper-device.ts';
import type { HelperSnapshot } from './helper-snapshot.ts';
import { readHelperSnapshot } from './read-helper-snapshot.ts';

/** Looks after what the automation engine's helper apps leave on one device. */
export class AndroidHelperMaintenance {
  readonly #device: HelperDevice;

  constructor(device: HelperDevice) {
    this.#device = device;
  }

  snapshot(signal: AbortSignal): Promise<HelperSnapshot> {
    return readAgain(signal, () => readHelperSnapshot(this.#device, signal));
  }

  cleanup(request: HelperCleanup): Promise<HelperCleanupItem[]> {
    return cleanUpHelpers(this.#device, request);
  }
}
