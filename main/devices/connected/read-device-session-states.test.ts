/*
 * Checks how session lists become device states, for the two devices A and B. The fake server
 * answers the given paths and replies 404 to others, which also drives the step from the newer
 * list address to the older one. What matters throughout is the difference between DISCONNECTED,
 * which needs a complete list, and UNKNOWN.
 */
import { expect, test } from 'vitest';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { readDeviceSessionStates } from './read-device-session-states.ts';
import { sessionDeviceFromCapabilities } from './session-device.ts';

const device = (deviceId: string): DeviceInfo => ({
  deviceId,
  platform: 'android',
  status: 'READY',
  isRealDevice: true,
});
const sessionOn = (udid: string) => ({ capabilities: { platformName: 'Android', 'appium:udid': udid } });
const known = (deviceId: string) => ({
  serverUrl: 'http://127.0.0.1:4723',
  sessionId: `of ${deviceId}`,
  deviceId,
  platform: 'android' as const,
});

/** A server that answers these paths and no other. */
async function statesWith(answers: Record<string, unknown>, ...sessions: string[]) {
  const readValue = async (path: string) =>
    path in answers ? { status: 200, value: answers[path] } : { status: 404, value: null };
  const states = await readDeviceSessionStates([device('A'), device('B')], readValue, sessions.map(known));
  return states.map(({ state }) => state);
}

test('a device is free only when the server named the devices of all its sessions', async () => {
  expect(await statesWith({ '/appium/sessions': [sessionOn('A')] })).toEqual(['CONNECTED', 'DISCONNECTED']);
  expect(await statesWith({ '/sessions': [] })).toEqual(['DISCONNECTED', 'DISCONNECTED']);
  // The second session names no device, so it could be on B. A is still certain.
  expect(await statesWith({ '/sessions': [sessionOn('A'), {}] })).toEqual(['CONNECTED', 'UNKNOWN']);
  // With 101 sessions the list is over the limit of 100 and is dropped whole, so even A becomes
  // unknown.
  expect(await statesWith({ '/sessions': Array(101).fill(sessionOn('A')) })).toEqual(['UNKNOWN', 'UNKNOWN']);
});

test('where the server lists nothing, its sessions that we know are asked one by one', async () => {
  // The space in each session id must arrive encoded. A's reply wraps its capabilities and B's
  // doesn't; B's names device C, so it confirms nothing.
  const answers = {
    '/session/of%20A/appium/capabilities': sessionOn('A'),
    '/session/of%20B/appium/capabilities': sessionOn('C').capabilities,
  };
  expect(await statesWith(answers, 'A', 'B')).toEqual(['CONNECTED', 'UNKNOWN']);
});

test('capabilities name a device only when they name one', () => {
  const ios = { platformName: 'iOS' };
  expect(sessionDeviceFromCapabilities({ ...ios, udid: 'A', 'appium:udid': 'A' })).toEqual({
    deviceId: 'A',
    platform: 'ios',
  });
  // In order: no value, no id, no platform, and two ids that contradict each other.
  for (const capabilities of [null, ios, { udid: 'A' }, { ...ios, udid: 'A', 'appium:udid': 'B' }])
    expect(sessionDeviceFromCapabilities(capabilities)).toBeUndefined();
});
