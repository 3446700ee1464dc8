import { expect, test } from 'vitest';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { normalizeDeviceInventory } from './device-inventory.ts';

const phone: DeviceInfo = { deviceId: 'R5', platform: 'android', status: 'READY', isRealDevice: true };
const simulators = Array.from(
  { length: 75 },
  (_, index): DeviceInfo => ({
    deviceId: `S${index}`,
    platform: 'ios',
    status: index === 70 ? 'READY' : 'OFFLINE',
    isRealDevice: false,
  }),
);

test('of many devices the most useful are reported, and always the chosen one', () => {
  const absent: DeviceInfo = { ...phone, deviceId: 'R6', status: 'OFFLINE' };
  const keys = (chosenId?: string) =>
    normalizeDeviceInventory([...simulators, absent, phone], chosenId).map(({ deviceKey }) => deviceKey);
  expect(keys()).toHaveLength(50);
  expect(keys().slice(0, 4)).toEqual(['R5', 'S70', 'R6', 'S0']);
  expect(keys('S74').slice(0, 3)).toEqual(['S74', 'R5', 'S70']);
});

test('an odd device costs itself alone, and an odd name not even that', () => {
  const odd = [
    { ...phone, deviceId: 'R 7' },
    { ...phone, deviceId: 'R8', isRealDevice: undefined },
    { ...phone, status: 'OFFLINE' },
    { ...phone, deviceId: 'A', model: "Mina's\t\niPhone" },
    { ...phone, deviceId: 'B', model: 'a\u0007' },
    { ...phone, deviceId: 'C', model: 'x'.repeat(201) },
  ] as DeviceInfo[];
  expect(normalizeDeviceInventory([...odd, phone])).toMatchObject([
    { deviceKey: 'A', model: "Mina's iPhone" },
    { deviceKey: 'B' },
    { deviceKey: 'C' },
    { deviceKey: 'R5', status: 'READY' },
  ]);
});
