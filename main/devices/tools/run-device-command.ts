import { type ExecFileException, execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { DeviceCommandErrorCode } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import { DeviceCommandError } from './device-command-error.ts';

export type CommandLimits = {
  /** 1 to 60,000; the program is killed then. */
  timeoutMs?: number;
  /** The most that the program may write, up to 20 MiB. */
  maxBytes?: number;
  signal?: AbortSignal;
};

const execute = promisify(execFile);
const longestMs = 60_000;
const mostBytes = 20 * 1024 * 1024;

/** Runs an outside tool for a short answer and returns what it wrote. No shell reads the arguments. */
export async function runDeviceCommand(
  program: string,
  args: readonly string[],
  { timeoutMs = 5000, maxBytes = 1024 * 1024, signal }: CommandLimits = {},
): Promise<Buffer> {
  if (!isWithin(timeoutMs, longestMs) || !isWithin(maxBytes, mostBytes) || signal?.aborted)
    throw new DeviceCommandError('FAILED');
  try {
    const { stdout } = await execute(program, args, {
      encoding: 'buffer',
      timeout: timeoutMs,
      killSignal: 'SIGKILL',
      maxBuffer: maxBytes,
      windowsHide: true,
      signal,
    });
    return stdout;
  } catch (error) {
    // What the tool wrote about its failure may hold anything, so only the code goes on.
    throw new DeviceCommandError(codeOf(error as ExecFileException));
  }
}

export async function runToolText(
  program: string,
  args: readonly string[],
  limits?: CommandLimits,
): Promise<string> {
  return (await runDeviceCommand(program, args, limits)).toString('utf8');
}

function isWithin(value: number, most: number): boolean {
  return Number.isInteger(value) && value >= 1 && value <= most;
}

function codeOf({ code, killed, signal }: ExecFileException): DeviceCommandErrorCode {
  if (code === 'ENOENT') return 'UNAVAILABLE';
  if (code === 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER') return 'INVALID_OUTPUT';
  // `killed` tells our own time-out from a kill by somebody else.
  return killed && signal === 'SIGKILL' ? 'TIMEOUT' : 'FAILED';
}
