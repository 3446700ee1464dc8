/*
 * Checks where the SDK and its tools are looked for. Platform, environment and home folder are
 * passed in as a host, so one computer can play the others, and the tools are empty files in a
 * temporary folder.
 */
import { mkdirSync, mkdtempDisposableSync, realpathSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { resolveAdbPath, resolveSdkTool } from './resolve-sdk-tool.ts';
import { sdkFolder } from './sdk-folder.ts';

// An empty `ANDROID_SDK_ROOT` counts as unset; a filled one goes before `ANDROID_HOME`.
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
  // Neither `ANDROID_HOME` nor the home folder holds the tool yet, so its bare name comes back.
  expect(resolveSdkTool('platform-tools', 'adb', host)).toBe('adb.exe');

  const tools = join(folder.path, 'Android/Sdk/platform-tools');
  mkdirSync(tools, { recursive: true });
  writeFileSync(join(tools, 'adb.exe'), '');
  expect(resolveSdkTool('platform-tools', 'adb', host)).toBe(join(tools, 'adb.exe'));
});

test.each([
  ['Homebrew links', 'Caskroom/android-platform-tools/36.0.0/platform-tools/adb', 'bin/adb', true],
  ['winget puts into the search path itself', 'Google.PlatformTools/platform-tools/adb', undefined, true],
  ['lies without the rest of its SDK', 'tools/adb', undefined, false],
])('adb that %s is found at %s, if an SDK has it', (_how, path, link, isFound) => {
  using folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-'));
  // The temporary folder may itself lie behind a symbolic link, as on macOS, and the path found
  // through a link is compared in its resolved form.
  const root = realpathSync(folder.path);
  const adb = join(root, path);
  mkdirSync(dirname(adb), { recursive: true });
  writeFileSync(adb, '');
  if (link) {
    mkdirSync(dirname(join(root, link)));
    symlinkSync(adb, join(root, link));
  }
  const environment = { PATH: ['/nowhere', dirname(join(root, link ?? path))].join(delimiter) };
  const host = { platform: 'linux', environment, homeFolder: root } as const;
  // The link's target is expected, not the link. In the last row adb's parent folder is `tools`
  // instead of `platform-tools`, so the default place comes back, though no file is there.
  expect(resolveAdbPath(host)).toBe(isFound ? adb : join(root, 'Android/Sdk/platform-tools/adb'));
});
