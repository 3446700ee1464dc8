import { z } from 'zod';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { IosSessionFailureCode } from '../../../shared/contracts/devices/ios-session-failure.ts';
import { realIosKey } from '../../../shared/contracts/mobile-runs/execution-device.ts';

const Device = z.object({
  hardwareProperties: z.object({
    platform: z.string(),
    udid: z.string(),
    marketingName: z.string().optional(),
  }),
  deviceProperties: z.object({
    name: z.string().optional(),
    osVersionNumber: z.string().optional(),
    ddiServicesAvailable: z.boolean().optional(),
    developerModeStatus: z.string().optional(),
  }),
  connectionProperties: z.object({ pairingState: z.string().optional(), tunnelState: z.string().optional() }),
});
type Device = z.infer<typeof Device>;

const Reply = z.object({ result: z.object({ devices: z.array(z.unknown()) }) });

/**
 * Reads the physical iOS devices of `devicectl list devices`. Each is read by itself: Macs, watches and old iPads lack
 * properties that an iPhone has, and must not hide it.
 */
export function parseDevicectlDevices(reply: unknown): DeviceInfo[] {
  return Reply.parse(reply)
    .result.devices.flatMap((device) => Device.safeParse(device).data ?? [])
    .filter(
      // Not every version says of each phone that it is a physical one, and newer ones list simulators, too.
      ({ hardwareProperties: { platform, udid } }) => platform === 'iOS' && realIosKey.test(udid),
    )
    .map(toDeviceInfo);
}

function toDeviceInfo(device: Device): DeviceInfo {
  const { deviceProperties, hardwareProperties } = device;
  const iosSessionFailureCode = findObstacle(device);
  return {
    deviceId: hardwareProperties.udid,
    platform: 'ios',
    isRealDevice: true,
    model: deviceProperties.name ?? hardwareProperties.marketingName,
    platformVersion: deviceProperties.osVersionNumber,
    status: statusOf(device),
    ...(iosSessionFailureCode && { iosSessionFailureCode }),
  };
}

/** What its user has to change on the device before a session can start. */
function findObstacle({ connectionProperties, deviceProperties }: Device): IosSessionFailureCode | undefined {
  if (connectionProperties.pairingState === 'unpaired') return 'IOS_DEVICE_NOT_TRUSTED';
  if (deviceProperties.developerModeStatus === 'disabled') return 'IOS_DEVELOPER_MODE_DISABLED';
  return undefined;
}

/** A phone at rest has no tunnel, and its services start with it: the first command of a session brings up both. */
function statusOf({ connectionProperties, deviceProperties }: Device): DeviceInfo['status'] {
  const { pairingState, tunnelState = 'unavailable' } = connectionProperties;
  if (tunnelState === 'unavailable') return 'OFFLINE';
  const isUsable =
    pairingState === 'paired' &&
    deviceProperties.developerModeStatus !== 'disabled' &&
    (tunnelState !== 'connected' || deviceProperties.ddiServicesAvailable === true);
  return isUsable ? 'READY' : 'UNAUTHORIZED';
}
