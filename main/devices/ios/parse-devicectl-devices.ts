import { z } from 'zod';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { IosSessionFailureCode } from '../../../shared/contracts/devices/ios-session-failure.ts';
import { realIosKey } from '../../../shared/contracts/mobile-runs/execution-device.ts';

const Device = z.object({
  hardwareProperties: z.object({
    platform: z.string(),
    reality: z.string(),
    udid: z.string(),
    marketingName: z.string().optional(),
  }),
  deviceProperties: z.object({
    name: z.string().optional(),
    osVersionNumber: z.string().optional(),
    ddiServicesAvailable: z.boolean().optional(),
    developerModeStatus: z.string().optional(),
  }),
  connectionProperties: z.object({ pairingState: z.string(), tunnelState: z.string() }),
});
type Device = z.infer<typeof Device>;

const Reply = z.object({ result: z.object({ devices: z.array(Device) }) });

/** Reads the physical iOS devices of `devicectl list devices`. */
export function parseDevicectlDevices(reply: unknown): DeviceInfo[] {
  return Reply.parse(reply)
    .result.devices.filter(
      ({ hardwareProperties: { platform, reality, udid } }) =>
        platform === 'iOS' && reality === 'physical' && realIosKey.test(udid),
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

function statusOf({ connectionProperties, deviceProperties }: Device): DeviceInfo['status'] {
  if (connectionProperties.tunnelState !== 'connected') return 'OFFLINE';
  const isUsable =
    connectionProperties.pairingState === 'paired' &&
    deviceProperties.developerModeStatus !== 'disabled' &&
    deviceProperties.ddiServicesAvailable === true;
  return isUsable ? 'READY' : 'UNAUTHORIZED';
}
