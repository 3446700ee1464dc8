/*
 * Runs the session manager on a fake inspection whose device is left through a mock, so that
 * expiry and failed departures can be played without a phone. The three openings share one capture
 * object; what changes is its expiry and the failures queued on the mocks.
 */
import { expect, test, vi } from 'vitest';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { DeviceNotLeftError } from '../inspect-lease/device-not-left-error.ts';
import type { InspectedScreen } from './capture-inspector-screen.ts';
import { InspectorSessionManager } from './inspector-session-manager.ts';

test('a capture closes by itself when it is too old, and whoever closes it late hears how its device was left', async () => {
  const leave = vi.fn(async () => {});
  const capture = { captureId: 'capture-1', expiresAt: Date.now() + 20 };
  const held = { capture, collector: { invalidate: () => {} }, signal: new AbortController().signal };
  const sessions = new InspectorSessionManager(async (_, onCapture) => {
    await onCapture(held as unknown as InspectedScreen);
    await leave();
  });
  const request = { projectId: 'p', appId: 'a', deviceId: 'd', consentTicket: 't' };
  // Nothing has been opened yet, so no id can match.
  await expect(sessions.close('capture-1')).rejects.toThrow('INSPECTOR_STALE_CAPTURE');

  await sessions.open(request);
  // Nobody calls `close` here: the 20 ms of the capture run out and end the wait by themselves.
  await vi.waitFor(() => expect(leave).toHaveBeenCalled());
  const target = { captureId: 'capture-1', elementId: 'element_1', strategy: 'resourceId' } as const;
  await expect(sessions.validate(target)).rejects.toThrow('INSPECTOR_STALE_CAPTURE');
  await sessions.close('capture-1');

  leave.mockRejectedValueOnce(new Error('INSPECTOR_SESSION_REQUIRED'));
  // Already expired when it is opened, so the time left is zero.
  capture.expiresAt = Date.now();
  await sessions.open(request);
  await expect(sessions.close('capture-1')).rejects.toThrow('INSPECTOR_SESSION_REQUIRED');

  const leaveAgain = vi.fn(async () => {});
  const notLeft = new DeviceNotLeftError(true, undefined, leaveAgain);
  leaveAgain.mockRejectedValueOnce(notLeft);
  leave.mockRejectedValueOnce(new InspectorError('CAPTURE_FAILED', { cause: notLeft }));
  await sessions.open(request);
  // The first `close` hears of the failed departure. The second calls `leaveAgain`, which fails
  // once, the third calls it with success, and the fourth finds the device already left.
  for (const outcome of ['failed', 'failed', 'left', 'left']) {
    const closed = await sessions.close('capture-1').then(
      () => 'left',
      () => 'failed',
    );
    expect(closed).toBe(outcome);
  }
});
