import { expect, test, vi } from 'vitest';
import type { WebRunState } from '../../../shared/contracts/web-runs/web-run-state.ts';
import { cancelRun, emergencyStopAll } from './stop-runs.ts';

const ended = { cleanupConfirmed: true } as WebRunState;
const lost = async () => {
  throw new Error('journal unreadable');
};

const broken = () => {
  throw new Error('adb is gone');
};

test.each([
  ['everything has stopped', {}, true],
  ['the web run cannot be ended', { stop: lost }, false],
  ['the devices cannot be reached', { emergencyStop: broken, cancelActiveRun: broken }, false],
  ['the device work cannot be ended', { stopExecution: lost }, false],
])('a stop stops all it can, and tells truly that %s', async (_case, failing, isConfirmed) => {
  const stops = {
    stop: vi.fn(async () => ended),
    emergencyStop: vi.fn(() => ({ success: true, timestamp: 7 })),
    cancelActiveRun: vi.fn(() => ({ cancelled: false, message: '' })),
    stopExecution: vi.fn(async () => ({ hadExecution: true, stopped: true })),
  };
  const services = { ...stops, ...failing };
  const parts = {
    webRunService: { ...services, hasPending: () => true },
    deviceBridge: services,
    desktopServices: services,
  };
  expect(await emergencyStopAll(parts)).toEqual({ success: isConfirmed, timestamp: expect.any(Number) });
  expect(await cancelRun(parts)).toMatchObject({ cancelled: true, stopConfirmed: isConfirmed });
  for (const [name, stop] of Object.entries(stops)) {
    if (!(name in failing)) expect(stop, name).toHaveBeenCalled();
  }
});
