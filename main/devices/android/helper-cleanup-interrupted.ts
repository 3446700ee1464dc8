import type { HelperCleanupItem } from '../../../shared/contracts/devices/android-helpers.ts';

/** A clean-up that ended early; the last of its results says where. */
export class HelperCleanupInterrupted extends Error {
  override readonly name = 'HelperCleanupInterrupted';
  readonly results: HelperCleanupItem[];

  constructor(results: HelperCleanupItem[]) {
    super('ANDROID_HELPERS_CLEANUP_INTERRUPTED');
    this.results = results;
  }
}
