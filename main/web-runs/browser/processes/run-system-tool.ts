import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { cleanupUnconfirmed } from './cleanup-unconfirmed.ts';
import { toolMs } from './time-limits.ts';

const execute = promisify(execFile);

/** The whole process table fits; a command line takes far less. */
export const tableBytes = 16_777_216;
export const answerBytes = 1_048_576;

/** Runs a tool that comes with the system, with nothing of this process's environment but what it is given. */
export async function runSystemTool(
  program: string,
  args: string[],
  { environment, maxBytes }: { environment: NodeJS.ProcessEnv; maxBytes: number },
): Promise<string> {
  try {
    const { stdout } = await execute(program, args, {
      env: environment,
      encoding: 'utf8',
      timeout: toolMs,
      killSignal: 'SIGKILL',
      maxBuffer: maxBytes,
      windowsHide: true,
    });
    return stdout;
  } catch (error) {
    throw cleanupUnconfirmed(error);
  }
}
