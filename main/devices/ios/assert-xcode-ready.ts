import { isAbsolute, join } from 'node:path';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import type { XcodeTools } from './xcode-tools.ts';

/** Fails unless Xcode is selected and its first launch is done: before that none of its tools answers. */
export async function assertXcodeReady(timeoutMs: number, tools: XcodeTools): Promise<void> {
  try {
    const folder = await findDeveloperFolder(tools, timeoutMs);
    if (!isAbsolute(folder)) throw new Error('Not a folder');
    await tools.run(join(folder, 'usr/bin/xcodebuild'), ['-checkFirstLaunchStatus'], { timeoutMs });
  } catch (error) {
    // The first call after the Mac has started is slow, which tells nothing of the setup.
    if (error instanceof DeviceCommandError && error.code === 'TIMEOUT') throw error;
    throw new DeviceCommandError('UNAVAILABLE', 'XCODE_NOT_READY');
  }
}

async function findDeveloperFolder({ environment, run }: XcodeTools, timeoutMs: number): Promise<string> {
  const folder =
    environment.DEVELOPER_DIR || (await run('/usr/bin/xcode-select', ['--print-path'], { timeoutMs })).trim();
  return folder.endsWith('.app') ? join(folder, 'Contents/Developer') : folder;
}
