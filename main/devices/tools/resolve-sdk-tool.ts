import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { defaultSdkFolder, sdkFolder, thisComputer } from './sdk-folder.ts';

/** Finds a tool of the Android SDK; its bare name leaves the search to the operating system. */
export function resolveSdkTool(folder: string, tool: string, host = thisComputer()): string {
  const program = host.platform === 'win32' ? `${tool}.exe` : tool;
  const candidates = [sdkFolder(host), defaultSdkFolder(host)].map((root) => join(root, folder, program));
  return candidates.find(existsSync) ?? program;
}

export function resolveAdbPath(): string {
  return resolveSdkTool('platform-tools', 'adb');
}
