import type { CommandLimits } from '../tools/run-device-command.ts';

/** Runs adb, wherever it lies at the moment, and answers what it wrote. */
export type Adb = (args: readonly string[], limits?: CommandLimits) => Promise<string>;

/** What one small reading from a device may write. */
export const readingBytes = 64 * 1024;
