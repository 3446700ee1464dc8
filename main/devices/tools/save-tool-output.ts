import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { open } from 'node:fs/promises';
import { DeviceCommandError } from './device-command-error.ts';
import type { CommandLimits } from './run-device-command.ts';

/** As `runDeviceCommand`, for an answer as large as an app: it goes into a new file and never through memory. */
export async function saveToolOutput(
  path: string,
  program: string,
  args: readonly string[],
  { timeoutMs, maxBytes, signal }: Required<CommandLimits>,
): Promise<void> {
  await using file = await open(path, 'wx', 0o600);
  const child = spawn(program, args, {
    stdio: ['ignore', file.fd, 'ignore'],
    timeout: timeoutMs,
    killSignal: 'SIGKILL',
    windowsHide: true,
    signal,
  });
  const [exitCode] = await once(child, 'exit');
  if (exitCode !== 0) throw new DeviceCommandError('FAILED');
  if ((await file.stat()).size > maxBytes) throw new DeviceCommandError('INVALID_OUTPUT');
}
