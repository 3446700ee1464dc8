import { mkdirSync, mkdtempDisposableSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { resolveSdkTool } from './resolve-sdk-tool.ts';
import { sdkFolder } from './sdk-folder.ts';

test.each([
  ['linux', {}, '/home/mina/Android/Sdk'],
  ['darwin', {}, '/home/mina/Library/Android/sdk'],
  ['win32', { LOCALAPPDATA: '/local' }, '/local/Android/Sdk'],
  ['linux', { ANDROID_SDK_ROOT: '', ANDROID_HOME: '/second' }, '/second'],
  ['linux', { ANDROID_SDK_ROOT: '/first', ANDROID_HOME: '/second' }, '/first'],
] as const)('on %s with %o the SDK belongs in %s', (platform, environment, folder) => {
  expect(sdkFolder({ platform, environment, homeFolder: '/home/mina' })).toBe(folder);
});

test('a tool is taken from the SDK that has it, else from the search path', () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-'));
  const host = {
    platform: 'win32',
    environment: { ANDROID_HOME: join(folder.path, 'empty') },
    homeFolder: folder.path,
  } as const;
  expect(resolveSdkTool('platform-tools', 'adb', host)).toBe('adb.exe');

  const tools = join(folder.path, 'Android/Sdk/platform-tools');
  mkdirSync(tools, { recursive: true });
  writeFileSync(join(tools, 'adb.exe'), '');
  expect(resolveSdkTool('platform-tools', 'adb', host)).toBe(join(tools, 'adb.exe'));
});
