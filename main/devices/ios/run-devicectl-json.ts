import { mkdtempDisposable, readFile, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import type { CommandLimits } from '../tools/run-device-command.ts';
import { xcodeTools } from './xcode-tools.ts';

const replyBytes = 1024 * 1024;

/** Runs `devicectl`, the tool for physical iOS devices, and reads its reply from the file that it writes. */
export async function runDevicectlJson(
  args: readonly string[],
  { timeoutMs = 12_000, signal }: Pick<CommandLimits, 'timeoutMs' | 'signal'> = {},
  { run } = xcodeTools,
): Promise<unknown> {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'vostrel-ios-read-'));
  const file = join(folder.path, 'reply.json');
  await run('xcrun', ['devicectl', ...args, '--json-output', file], { timeoutMs, signal });
  if ((await stat(file)).size > replyBytes) throw new DeviceCommandError('INVALID_OUTPUT');
  return JSON.parse(await readFile(file, 'utf8'));
}
