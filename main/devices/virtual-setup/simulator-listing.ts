import { z } from 'zod';

const DeviceType = z.object({ name: z.string(), identifier: z.string() });
const Runtime = z.object({
  identifier: z.string(),
  version: z.string(),
  isAvailable: z.boolean().optional(),
  supportedDeviceTypes: z.array(DeviceType).optional(),
});
type Runtime = z.infer<typeof Runtime>;

/** What `simctl list --json` tells; with `devices available` it tells the devices alone. */
export const SimulatorListing = z.object({
  runtimes: z.array(Runtime).default([]),
  devicetypes: z.array(DeviceType).default([]),
  devices: z.record(z.string(), z.array(z.object({ name: z.string(), isAvailable: z.boolean().optional() }))),
});
export type SimulatorListing = z.infer<typeof SimulatorListing>;

export function newestIosRuntime({ runtimes }: SimulatorListing): Runtime | undefined {
  const usable = runtimes.filter(
    ({ identifier, isAvailable }) =>
      isAvailable === true && identifier.startsWith('com.apple.CoreSimulator.SimRuntime.iOS-'),
  );
  // 17.10 is newer than 17.9.
  const order = new Intl.Collator('en', { numeric: true });
  return usable.sort((one, other) => order.compare(other.version, one.version))[0];
}

export function hasSimulator({ devices }: SimulatorListing, runtime: string, name: string): boolean {
  return (devices[runtime] ?? []).some((device) => device.name === name && device.isAvailable !== false);
}
