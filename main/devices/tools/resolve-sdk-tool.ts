import { existsSync, realpathSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import {
  androidSdkCandidates,
  defaultSdkFolder,
  sdkFolder,
  type ToolHost,
  thisComputer,
} from './sdk-folder.ts';
import { findInSearchPath } from './search-path.ts';

/** Finds a tool of the Android SDK. If it is not there, its bare name has the operating system search for it. */
export function resolveSdkTool(folder: string, tool: string, host = thisComputer()): string {
  const program = programName(tool, host);
  const candidates = [sdkFolder(host), defaultSdkFolder(host)].map((root) => join(root, folder, program));
  return candidates.find(existsSync) ?? program;
}

/**
 * Finds adb in an SDK, as the automation server accepts it nowhere else. What package managers put into the search path
 * is a link into one. If there is none, this is where adb belongs.
 */
export function resolveAdbPath(host = thisComputer()): string {
  const inSdk = resolveSdkTool('platform-tools', 'adb', host);
  const program = programName('adb', host);
  if (inSdk !== program) return inSdk;
  const link = findInSearchPath(program, host.environment);
  const found = link && realpathSync(link);
  return found && basename(dirname(found)) === 'platform-tools'
    ? found
    : join(sdkFolder(host), 'platform-tools', program);
}

/** Finds a tool that each version of the SDK's build tools has, in the newest that is there. */
export async function findBuildTool(tool: string, host = thisComputer()): Promise<string | undefined> {
  const program = programName(tool, host);
  const { compare } = new Intl.Collator('en', { numeric: true });
  for (const sdk of androidSdkCandidates(host)) {
    const folder = join(sdk, 'build-tools');
    const versions = (await readdir(folder).catch(() => [])).sort(compare).reverse();
    const found = versions.map((version) => join(folder, version, program)).find(existsSync);
    if (found) return found;
  }
  return undefined;
}

const programName = (tool: string, { platform }: ToolHost) => (platform === 'win32' ? `${tool}.exe` : tool);
