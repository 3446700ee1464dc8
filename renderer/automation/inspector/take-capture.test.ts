/*
 * Runs takeCapture against a stubbed desktop bridge, to check when a device is opened and closed.
 * The first test follows two captures that overlap, the second the cases that must end before
 * anything is opened.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { takeCapture } from './take-capture.ts';

const device: DeviceInfo = { deviceId: 'R58M', platform: 'android', status: 'READY', isRealDevice: true };
const app = {
  id: 'a',
  projectId: 'p',
  name: 'Shop',
  platform: 'ANDROID',
  appIdentifier: 'example.shop',
  updatedAt: '',
} as const;
/**
 * Passes the checks of takeCapture: the same device, an expiry 30 seconds ahead and a size above
 * zero.
 */
const captured = (captureId: string) => ({
  captureId,
  deviceId: device.deviceId,
  expiresAt: Date.now() + 30_000,
  width: 400,
  height: 800,
});
/**
 * Each step before opening succeeds by default; a test overrides single calls with the "Once"
 * mocks.
 */
const bridge = {
  getWorkerState: vi.fn(async () => ({ status: 'stopped' })),
  prepareAppium: vi.fn(async () => ({ success: true })),
  ensureProjectAgent: vi.fn(async () => ({ status: 'registered', projectIds: ['p'] })),
  requestAutomationConsent: vi.fn(async () => 'ticket'),
  openInspector: vi.fn(),
  closeInspector: vi.fn(),
};
const onCloseFailure = vi.fn();
const take = (signal: AbortSignal) =>
  takeCapture({ app, device, signal, staysOpen: true, installEngine: async () => false, onCloseFailure });

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
});

test('a capture that comes too late is closed, and the next one opens when its device has been left', async () => {
  const [late, next] = [new AbortController(), new AbortController()];
  // Settled by hand below, so that the device stays occupied for as long as the test needs.
  const left = Promise.withResolvers<void>();
  bridge.closeInspector.mockReturnValueOnce(left.promise);
  bridge.openInspector.mockImplementationOnce(async () => {
    // Aborts while the opening is still under way. There is no capture id yet, so the ticket is
    // what gets closed.
    late.abort();
    return captured('late');
  });
  await take(late.signal);
  bridge.openInspector.mockResolvedValueOnce(captured('next'));
  // Not awaited here, as it can't finish before the first capture is closed.
  const taking = take(next.signal);
  await vi.waitFor(() => expect(bridge.closeInspector).toHaveBeenCalledWith('ticket'));
  // The one call is that of the late capture; the next is still waiting.
  expect(bridge.openInspector).toHaveBeenCalledTimes(1);

  // A failed closing is reported, but must not block the captures after it.
  left.reject(new Error('INSPECTOR_SESSION_REQUIRED'));
  expect(await taking).toMatchObject({ captureId: 'next' });
  expect(onCloseFailure).toHaveBeenCalledOnce();
  // The capture is open by now, so it is closed by its own id and no longer by the ticket.
  next.abort();
  await vi.waitFor(() => expect(bridge.closeInspector).toHaveBeenCalledWith('next'));
});

test('an engine that does not start, a busy phone and a user who says no open nothing', async () => {
  const { signal } = new AbortController();
  bridge.requestAutomationConsent.mockRejectedValueOnce(new Error('Error: AUTOMATION_CONSENT_CANCELLED'));
  expect(await take(signal)).toBeNull();
  bridge.prepareAppium.mockRejectedValueOnce(new Error());
  await expect(take(signal)).rejects.toThrow('ENGINE_UNAVAILABLE');
  // Forgets the call of the refused attempt, so that the check below is about the busy phone
  // alone.
  bridge.requestAutomationConsent.mockClear();
  bridge.getWorkerState.mockResolvedValueOnce({ status: 'polling' });
  await expect(take(signal)).rejects.toThrow('WORKER_BUSY');
  expect(bridge.requestAutomationConsent).not.toHaveBeenCalled();
  expect(bridge.openInspector).not.toHaveBeenCalled();
});
