/*
 * Picks the process tools by platform at each call; an unsupported platform throws, so nothing
 * there can pass as proven to have ended.
 */
import { cleanupUnconfirmed } from './cleanup-unconfirmed.ts';
import type { ProcessSystem } from './process-system.ts';
import { unixProcesses } from './unix-processes.ts';
import { windowsProcesses } from './windows-processes.ts';

export function currentSystem(): ProcessSystem {
  const { platform } = process;
  if (platform === 'win32') return windowsProcesses;
  if (platform === 'darwin' || platform === 'linux') return unixProcesses(platform);
  throw cleanupUnconfirmed();
}
