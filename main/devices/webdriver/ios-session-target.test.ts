import { expect, test, vi } from 'vitest';
import { resolveIosDeviceTarget } from './ios-session-target.ts';

const account = { serverUrl: 'https://vostrel.example', userId: 'u1' };
const credential = { ...account, token: 'secret', agentId: 'a1', projectIds: [] };
const signing = { teamId: 'ABCDE12345', wdaBundleId: 'com.example.wda' };
const { signal } = new AbortController();
const phone = { platform: 'ios', isRealDevice: true } as const;

test('a real iOS device needs the signing settings of the account, a simulator none', async () => {
  const read = vi.fn(async () => signing);
  expect(await resolveIosDeviceTarget({ ...phone, isRealDevice: false }, credential, signal, read)).toEqual({
    isRealDevice: false,
  });
  expect(read).not.toHaveBeenCalled();
  expect(await resolveIosDeviceTarget(phone, credential, signal, read)).toEqual({
    isRealDevice: true,
    signing,
  });
  expect(read).toHaveBeenCalledExactlyOnceWith(account, signal);

  for (const reader of [undefined, async () => null, async () => ({ ...signing, teamId: 'abc' })]) {
    await expect(resolveIosDeviceTarget(phone, credential, signal, reader)).rejects.toMatchObject({
      code: 'IOS_SIGNING_NOT_CONFIGURED',
    });
  }
  await expect(
    resolveIosDeviceTarget({ ...phone, platform: 'android' }, credential, signal, read),
  ).rejects.toThrow('INVALID_IOS_DEVICE_KIND');
});
