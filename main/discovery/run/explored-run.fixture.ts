import { onTestFinished } from 'vitest';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';

/** A run on an Android phone, as its records name it. */
export const owner = { serverUrl: 'https://service.test', userId: 'u1' };
export const selection = {
  projectId: 'p1',
  agentId: 'agent1',
  deviceId: 'device1',
  deviceKeySnapshot: 'emulator-5554',
  platform: 'ANDROID',
  packageSnapshot: 'kr.dalmuri.app',
} as const;
export const runId = 'run1';
export const scope = { ...owner, agentId: 'agent1', projectId: 'p1', runId };
export const binding = {
  appiumUrl: 'http://127.0.0.1:4723',
  deviceKeySnapshot: selection.deviceKeySnapshot,
  platform: selection.platform,
  packageSnapshot: selection.packageSnapshot,
};

/** The code with which an operation fails; nothing when it succeeds. */
export async function codeOfFailure(operation: () => unknown): Promise<unknown> {
  try {
    await operation();
    return undefined;
  } catch (error) {
    return error instanceof Error && 'code' in error ? error.code : error;
  }
}

export function openFolder() {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  return temporary;
}
