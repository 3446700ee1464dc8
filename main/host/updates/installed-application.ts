import { resolve } from 'node:path';

/** What runs now, as its update sees it. */
export type InstalledApplication = {
  version: string;
  /** Path of the running program. */
  executable: string;
  /** Folder of the user's data. */
  userData: string;
};

/** A bundle's program lies three levels below it, in `Contents/MacOS`. */
export const installedBundle = ({ executable }: InstalledApplication) => resolve(executable, '../../..');
