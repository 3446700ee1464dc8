/*
 * Checks which purposes `DeviceUse` refuses for each kind of holder, and that a capture gives the
 * device back when its work fails. `createDeviceUse` brings about one holder through the public
 * methods or the two callbacks, and the table lists the refusals expected for it.
 */
import { expect, test } from 'vitest';
import { DeviceUse } from './device-use.ts';

type Holder = { capture?: true; maintenance?: true; discovery?: true; worker?: string };

function createDeviceUse({ capture, maintenance, discovery = undefined, worker = 'stopped' }: Holder = {}) {
  const use = new DeviceUse({ isDiscoveryBusy: () => discovery === true, workerStatus: () => worker });
  if (capture) use.acquireCapture();
  // The promise never settles, so maintenance holds the device for as long as the test needs it.
  if (maintenance) void use.whileMaintaining(() => new Promise(() => {}));
  return use;
}

/**
 * `filter` keeps this order, so the expected lists in the table must follow it too.
 */
const purposes = ['exclusiveUse', 'worker', 'discovery', 'webProject', 'automationIdle'] as const;

test.each([
  [{}, []],
  [{ capture: true }, [...purposes]],
  [{ maintenance: true }, ['exclusiveUse', 'worker', 'discovery']],
  [{ discovery: true }, ['exclusiveUse', 'worker', 'webProject', 'automationIdle']],
  [{ worker: 'polling' }, ['exclusiveUse', 'discovery', 'automationIdle']],
  [{ worker: 'running' }, ['exclusiveUse', 'discovery', 'webProject', 'automationIdle']],
  [{ worker: 'stopping' }, ['exclusiveUse', 'discovery', 'automationIdle']],
  [{ worker: 'blocked' }, []],
] satisfies [Holder, string[]][])('while %o holds a device, refuses exactly %o', (holder, refused) => {
  const use = createDeviceUse(holder);
  expect(purposes.filter((purpose) => use.isRefused(purpose))).toEqual(refused);
});

test('gives a device back after work that failed, and tells each refused one its own code', async () => {
  const use = createDeviceUse();
  const work = Promise.withResolvers<never>();
  const capture = use.whileCapturing(() => work.promise);
  await expect(use.whileCapturing(async () => {})).rejects.toThrow('INSPECTOR_BUSY');
  // The anchors matter: a plain "BUSY" would also match "INSPECTOR_BUSY", the code for a refused
  // capture.
  await expect(use.whileMaintaining(async () => {})).rejects.toThrow(/^BUSY$/);
  work.reject(new Error('unplugged'));
  await expect(capture).rejects.toThrow('unplugged');
  await expect(use.whileMaintaining(async () => 'clean')).resolves.toBe('clean');
});
