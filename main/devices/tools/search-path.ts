import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Windows writes the variable's name as it likes. */
export const isSearchPath = (variable: string) => variable.toUpperCase() === 'PATH';

/** The folders in which the system searches for programs. */
export function searchFolders(environment: NodeJS.ProcessEnv): string[] {
  const searchPath = Object.entries(environment).find(([name]) => isSearchPath(name))?.[1] ?? '';
  return searchPath.split(delimiter).filter(Boolean);
}

/** The first file of that name in those folders. */
export function findInSearchPath(name: string, environment: NodeJS.ProcessEnv): string | undefined {
  return searchFolders(environment)
    .map((folder) => join(folder, name))
    .find(existsSync);
}
