import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { startVirtualDevice } from './start-virtual-device.ts';

const serverUrl = 'https://one.example';
const device = {
  deviceId: 'emulator-5554',
  platform: 'android',
  status: 'READY',
  isRealDevice: false,
} as const;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp(boot: (activity: HostActivity) => Promise<void>) {
  const activity = new HostActivity();
  const reportDeviceInventory = vi.fn<AgentRegistry['reportDeviceInventory']>(() =>
    Promise.reject(new Error('INVENTORY_REPORT_FAILED')),
  );
  const options = {
    activity,
    enqueue: createOperationQueue(),
    auth: {
      getServerUrl: () => serverUrl,
      getSession: async () => ({ userId: 'ada', email: '', name: '', expiresAt: '' }),
    },
    deviceBridge: { listDevices: async () => [device] },
    agentRegistry: { reportDeviceInventory },
    noteVirtualDevice: () => {},
    virtualDevices: {
      start: async () => {
        await boot(activity);
        return device;
      },
    },
  };
  const start = async () => {
    const reply = startVirtualDevice(options, { id: 'android:Pixel', serverUrl, userId: 'ada' });
    await vi.runAllTimersAsync();
    return reply;
  };
  return { reportDeviceInventory, start };
}

test.each([
  ['a boot that succeeds', async () => {}, { success: true, device }],
  [
    'a logout during the boot',
    async (activity) => {
      activity.sessionGeneration += 1;
    },
    { success: false, code: 'SESSION_CHANGED' },
  ],
  [
    'a failure that pages know',
    async () => Promise.reject(new Error('BOOT_TIMEOUT')),
    { success: false, code: 'BOOT_TIMEOUT' },
  ],
  [
    'any other failure',
    async () => Promise.reject(new Error('spawn ENOENT')),
    { success: false, code: 'BOOT_FAILED' },
  ],
] satisfies [string, (activity: HostActivity) => Promise<void>, unknown][])(
  'answers %s',
  async (_case, boot, reply) => {
    expect(await setUp(boot).start()).toEqual(reply);
  },
);

test('tells the service of a started device until it has heard', async () => {
  const { reportDeviceInventory, start } = setUp(async () => {});
  const failure = new Error('INVENTORY_REPORT_FAILED');
  reportDeviceInventory
    .mockRejectedValueOnce(failure)
    .mockResolvedValue({ status: 'reported', deviceCount: 1 });
  expect(await start()).toEqual({ success: true, device });
  expect(reportDeviceInventory).toHaveBeenCalledTimes(2);
});
