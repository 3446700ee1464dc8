import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { runToolText } from '../tools/run-device-command.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';
import { findInSearchPath } from '../tools/search-path.ts';

type Command = { program: string; args: readonly string[] };

/** Where npm lies beside Node.js. */
const npmScript = 'node_modules/npm/bin/npm-cli.js';

/** Version managers put only a go-between into the search path; Node.js itself knows where it lies. */
const askNode = () => runToolText('node', ['-p', 'process.execPath'], { timeoutMs: 10_000 });

/** On Windows npm is a batch file, which only a shell can start, so its script is run with Node.js instead. */
export async function npmCommand(
  args: readonly string[],
  { platform, environment }: ToolHost,
  findNode = askNode,
): Promise<Command> {
  if (platform !== 'win32') return { program: 'npm', args };
  const script = findInSearchPath(npmScript, environment) ?? (await findBesideNode(findNode));
  return script ? { program: 'node', args: [script, ...args] } : { program: 'npm', args };
}

async function findBesideNode(findNode: () => Promise<string>): Promise<string | undefined> {
  const node = (await findNode().catch(() => '')).trim();
  const script = join(dirname(node), npmScript);
  return node && existsSync(script) ? script : undefined;
}
