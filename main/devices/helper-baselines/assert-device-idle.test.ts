import { expect, test } from 'vitest';
import { assertDeviceIdle } from './assert-device-idle.ts';

const deviceId = 'R58M123';
const ready = { deviceKey: deviceId, platform: 'ANDROID', status: 'READY', activeAttemptId: null };
const idle = { isBusy: false, state: 'DISCONNECTED' as const, status: 200, devices: [ready] as object[] };

function check({ devices, isBusy, state, status }: Omit<typeof idle, 'state'> & { state: string }) {
  const options = {
    isBusy: () => isBusy,
    deviceBridge: {
      getDeviceSessionStates: async () => [
        { deviceId, platform: 'android' as const, state: state as 'DISCONNECTED' },
      ],
    },
    requestApi: async () => ({ status, data: { code: status, data: devices }, headers: {} }),
  };
  return assertDeviceIdle(options, deviceId, new AbortController().signal);
}

test.each([
  ['this application works', { isBusy: true }],
  ['an automation session holds it', { state: 'CONNECTED' }],
  ['nobody knows whether a session holds it', { state: 'UNKNOWN' }],
  ['the server does not answer', { status: 503 }],
  ['the server does not know it', { devices: [{ ...ready, deviceKey: 'another' }] }],
  ['another agent runs a test on it', { devices: [ready, { ...ready, activeAttemptId: 'a1' }] }],
])('a device is in use when %s', async (_case, change) => {
  await check(idle);
  await expect(check({ ...idle, ...change })).rejects.toThrow('BUSY');
});
