import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { ToolHost } from '../tools/sdk-folder.ts';

type Command = { program: string; args: readonly string[] };

/** On Windows npm is a batch file, which only a shell can start, so its script is run with Node.js instead. */
export function npmCommand(args: readonly string[], { platform, environment }: ToolHost): Command {
  if (platform !== 'win32') return { program: 'npm', args };
  const searchPath = Object.entries(environment).find(([name]) => name.toUpperCase() === 'PATH')?.[1] ?? '';
  const script = searchPath
    .split(delimiter)
    .map((folder) => join(folder, 'node_modules/npm/bin/npm-cli.js'))
    .find(existsSync);
  return script ? { program: 'node', args: [script, ...args] } : { program: 'npm', args };
}
