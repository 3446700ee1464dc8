import { rmSync } from 'node:fs';

/** Removes a folder that a process which has just ended, or its last child, may still write into. */
export const removeFolder = (folder: string): void =>
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
