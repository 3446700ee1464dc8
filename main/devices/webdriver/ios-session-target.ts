import { IosSigning, type IosSigningScope } from '../../../shared/contracts/devices/ios-signing.ts';
import { IosSigningNotConfiguredError } from '../../../shared/contracts/devices/ios-signing-not-configured-error.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

/** Helper apps on a real device have to be signed; a simulator takes them as they are. */
export type IosSessionTarget = { isRealDevice: boolean; signing?: IosSigning };

export type ReadIosSigning = (scope: IosSigningScope, signal: AbortSignal) => Promise<IosSigning | null>;

type TargetDevice = { platform: MobilePlatform; isRealDevice?: boolean };

/** Finds out what a session on this iOS device needs, with the signing settings of the account it runs for. */
export async function resolveIosDeviceTarget(
  device: TargetDevice,
  { serverUrl, userId }: IosSigningScope,
  signal: AbortSignal,
  readIosSigning?: ReadIosSigning,
): Promise<IosSessionTarget> {
  signal.throwIfAborted();
  if (device.platform !== 'ios' || typeof device.isRealDevice !== 'boolean') {
    throw new Error('INVALID_IOS_DEVICE_KIND');
  }
  if (!device.isRealDevice) return { isRealDevice: false };
  const answer = await readIosSigning?.({ serverUrl, userId }, signal);
  signal.throwIfAborted();
  return { isRealDevice: true, signing: requireIosSigning(answer) };
}

/** What the helper apps are signed with; nothing on a simulator. */
export function signingOf({ isRealDevice, signing }: IosSessionTarget): IosSigning | undefined {
  if (typeof isRealDevice !== 'boolean') throw new Error('INVALID_IOS_DEVICE_KIND');
  if (isRealDevice) return requireIosSigning(signing);
  if (signing) throw new Error('UNSUPPORTED_SESSION_OPTION');
  return undefined;
}

function requireIosSigning(value: unknown): IosSigning {
  const { data } = IosSigning.safeParse(value);
  if (!data) throw new IosSigningNotConfiguredError();
  return data;
}
