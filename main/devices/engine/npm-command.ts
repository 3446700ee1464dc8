import { existsSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { runToolText } from '../tools/run-device-command.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';

type Command = { program: string; args: readonly string[] };

/** Version managers put only a go-between into the search path; Node.js itself knows where it lies. */
const askNode = () => runToolText('node', ['-p', 'process.execPath'], { timeoutMs: 10_000 });

/** On Windows npm is a batch file, which only a shell can start, so its script is run with Node.js instead. */
export async function npmCommand(
  args: readonly string[],
  { platform, environment }: ToolHost,
  findNode = askNode,
): Promise<Command> {
  if (platform !== 'win32') return { program: 'npm', args };
  const searchPath = Object.entries(environment).find(([name]) => name.toUpperCase() === 'PATH')?.[1] ?? '';
  const script =
    findScript(searchPath.split(delimiter)) ??
    findScript([dirname((await findNode().catch(() => '')).trim())]);
  return script ? { program: 'node', args: [script, ...args] } : { program: 'npm', args };
}

const findScript = (folders: string[]) =>
  folders.map((folder) => join(folder, 'node_modules/npm/bin/npm-cli.js')).find(existsSync);
