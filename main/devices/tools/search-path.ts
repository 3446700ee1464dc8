import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first file of that name in the folders in which the system searches for programs. */
export function findInSearchPath(name: string, environment: NodeJS.ProcessEnv): string | undefined {
  // Windows writes the variable's name as it likes.
  const searchPath = Object.entries(environment).find(([key]) => key.toUpperCase() === 'PATH')?.[1] ?? '';
  return searchPath
    .split(delimiter)
    .filter(Boolean)
    .map((folder) => join(folder, name))
    .find(existsSync);
}
