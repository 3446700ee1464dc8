import { expect, test, vi } from 'vitest';
import type { AutomationConsentRequest } from '../../../shared/contracts/devices/automation-consent.ts';
import { createConfirmAutomationConsent } from './confirm-automation-consent.ts';

const inspect: AutomationConsentRequest = {
  deviceId: 'emulator-5554',
  platform: 'android',
  purpose: 'inspect',
  language: 'en',
  projectId: 'project 1',
  appId: 'app-1',
};
const device = {
  deviceId: 'emulator-5554',
  platform: 'android',
  status: 'READY',
  isRealDevice: false,
} as const;

test('shows an app that is to be inspected by the name its project knows, and asks about no other', async () => {
  const apps = [{ id: 'app-0' }, { id: 'app-1', name: `Dalmuri\n${'x'.repeat(200)}` }];
  const requestApi = vi.fn(async () => ({ status: 200, data: { data: apps }, headers: {} }));
  const confirmDeviceWork = vi.fn(async () => true);
  const { signal } = new AbortController();
  const confirm = createConfirmAutomationConsent({ auth: { requestApi }, confirmDeviceWork });

  expect(await confirm(inspect, device, signal)).toBe(true);
  expect(requestApi).toHaveBeenCalledWith({ path: '/api/mobile-automation/apps?projectId=project%201' });
  // The name is cut to 100 characters: 7 for the word, 1 for the line break that became a space,
  // and 92 of the 200 that follow.
  const appName = `Dalmuri ${'x'.repeat(92)}`;
  expect(confirmDeviceWork.mock.calls).toEqual([[{ ...inspect, appName }, device, signal]]);

  expect(await confirm({ ...inspect, appId: 'app-0' }, device, signal)).toBe(false);
  // The body still lists the app, so only the status can keep the question from being asked.
  requestApi.mockResolvedValueOnce({ status: 403, data: { data: apps }, headers: {} });
  expect(await confirm(inspect, device, signal)).toBe(false);
  expect(confirmDeviceWork).toHaveBeenCalledTimes(1);
});
