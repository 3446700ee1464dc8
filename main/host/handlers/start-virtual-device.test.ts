import { expect, test } from 'vitest';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import { startVirtualDevice } from './start-virtual-device.ts';

const serverUrl = 'https://one.example';
const device = {
  deviceId: 'emulator-5554',
  platform: 'android',
  status: 'READY',
  isRealDevice: false,
} as const;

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
    const activity = new HostActivity();
    const options = {
      activity,
      enqueue: createOperationQueue(),
      auth: {
        getServerUrl: () => serverUrl,
        getSession: async () => ({ userId: 'ada', email: '', name: '', expiresAt: '' }),
      },
      deviceBridge: { listDevices: async () => [device] },
      agentRegistry: {
        reportDeviceInventory: () => Promise.reject(new Error('INVENTORY_REPORT_FAILED')),
      },
      virtualDevices: {
        start: async () => {
          await boot(activity);
          return device;
        },
      },
    };
    expect(await startVirtualDevice(options, { id: 'android:Pixel', serverUrl, userId: 'ada' })).toEqual(
      reply,
    );
  },
);
