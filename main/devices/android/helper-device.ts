import type { HelperInventory } from '../../../shared/contracts/devices/android-helpers.ts';

/** One device as the maintenance of its helper apps reaches it. */
export type HelperDevice = {
  /** Runs adb for this device and returns what it wrote. */
  run(args: readonly string[], signal: AbortSignal): Promise<string>;
  readInventory(signal: AbortSignal): Promise<HelperInventory>;
};
