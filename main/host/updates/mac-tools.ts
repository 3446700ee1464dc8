import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** The programs of macOS that an update needs, by their paths. */
export const macTools = {
  unzip: '/usr/bin/unzip',
  ditto: '/usr/bin/ditto',
  plutil: '/usr/bin/plutil',
  codesign: '/usr/bin/codesign',
  bash: '/bin/bash',
  /** Node's own takes the archive in a bundle for a folder while the application runs, and fails to empty it. */
  rm: '/bin/rm',
};
export type MacTools = typeof macTools;

const execute = promisify(execFile);

/** What the program prints; one that ends with an error, or prints more than 16 MiB, is a failure. */
export async function runTool(path: string, ...values: string[]): Promise<string> {
  const { stdout } = await execute(path, values, { maxBuffer: 16 * 1024 * 1024 });
  return stdout;
}
