import type { CommandLimits } from '../tools/run-device-command.ts';

/** Runs adb and returns what it wrote. */
export type Adb = (args: readonly string[], limits?: CommandLimits) => Promise<string>;

/** The most that adb may write for one small reading from a device. */
export const readingBytes = 64 * 1024;
