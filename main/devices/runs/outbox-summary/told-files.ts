import { statSync, utimesSync } from 'node:fs';

/** A time that no file has by itself. It marks one whose content the user has been told, also after a restart. */
const toldAt = 1;

export function noteTold(path: string): void {
  utimesSync(path, toldAt, toldAt);
}

export const wasTold = (path: string): boolean => statSync(path).mtimeMs === toldAt * 1000;
