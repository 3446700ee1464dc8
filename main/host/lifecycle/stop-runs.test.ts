import { expect, test } from 'vitest';
import type { WebRunState } from '../../../shared/contracts/web-runs/web-run-state.ts';
import { cancelRun, emergencyStopAll } from './stop-runs.ts';

const ended = { cleanupConfirmed: true } as WebRunState;
const lost = async () => {
  throw new Error('journal unreadable');
};

test.each([
  ['everything has stopped', async () => ended, async () => ({ hadExecution: true, stopped: true }), true],
  ['the web run cannot be ended', lost, async () => ({ hadExecution: true, stopped: true }), false],
  ['the device work cannot be ended', async () => ended, lost, false],
])('a stop tells truly that %s', async (_case, stop, stopExecution, isConfirmed) => {
  const services = {
    webRunService: { stop, hasPending: () => true },
    deviceBridge: {
      emergencyStop: () => ({ success: true, timestamp: 7 }),
      cancelActiveRun: () => ({ cancelled: false, message: '' }),
    },
    desktopServices: { stopExecution },
  };
  expect(await emergencyStopAll(services)).toEqual({ success: isConfirmed, timestamp: 7 });
  expect(await cancelRun(services)).toMatchObject({ cancelled: true, stopConfirmed: isConfirmed });
});
