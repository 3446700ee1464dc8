import { z } from 'zod';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { simulatorKey } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';

const iosRuntime = 'com.apple.CoreSimulator.SimRuntime.iOS-';

const Simulator = z.object({
  udid: z.string().regex(simulatorKey),
  name: z.string(),
  state: z.string(),
  isAvailable: z.boolean().optional(),
});
const Reply = z.object({ devices: z.record(z.string(), z.unknown()) });

/** Reads the iOS simulators of `simctl list devices available --json`. */
export function parseSimctlDevices(text: string): DeviceInfo[] {
  try {
    const devices = Object.entries(Reply.parse(JSON.parse(text)).devices)
      .filter(([runtime]) => runtime.startsWith(iosRuntime))
      .flatMap(([runtime, simulators]) => readSimulators(runtime, simulators));
    if (isDistinct(devices.map(({ deviceId }) => deviceId))) return devices;
  } catch {}
  throw new DeviceCommandError('INVALID_OUTPUT');
}

function readSimulators(runtime: string, simulators: unknown): DeviceInfo[] {
  return z
    .array(z.unknown())
    .parse(simulators)
    .flatMap((simulator) => Simulator.safeParse(simulator).data ?? [])
    .filter(({ isAvailable }) => isAvailable !== false)
    .map(({ udid, name, state }) => ({
      deviceId: udid,
      platform: 'ios',
      model: name,
      platformVersion: `iOS ${runtime.slice(iosRuntime.length).replaceAll('-', '.')}`,
      status: state === 'Booted' ? 'READY' : 'OFFLINE',
      isRealDevice: false,
    }));
}
