import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DeviceBinding } from '../webdriver/device-binding.ts';
import type { SessionStarts } from './session-starts.ts';
import {
  type DeviceUse,
  sweepStaleAppiumSessions,
  UnlistedSessionsError,
} from './sweep-stale-appium-sessions.ts';

type ServedDevice = DeviceBinding & {
  /** The automation server's address. */
  serverUrl: string;
};

/** Ends what this application has left on a device, as far as the server or this process knows of it. */
export async function sweepDevice(
  { serverUrl, deviceId, platform }: ServedDevice,
  signal: AbortSignal,
): Promise<DeviceUse | 'unlisted'> {
  try {
    return await sweepStaleAppiumSessions(serverUrl, deviceId, platform, signal);
  } catch (error) {
    if (error instanceof UnlistedSessionsError) return 'unlisted';
    throw error;
  }
}

/**
 * Succeeds only once nothing is left on the device that this process has begun. Where the server lists no sessions, it is
 * enough that all of them are known to have ended; what an earlier process has left there, nobody can tell.
 */
export async function freeDevice(
  device: ServedDevice,
  sessionStarts: SessionStarts,
  signal: AbortSignal,
): Promise<DeviceUse | 'unlisted'> {
  const use = await sweepDevice(device, signal);
  if (use === 'unlisted' && sessionStarts.isAnyLost) throw new DiscoveryContractError('ACTION_UNKNOWN');
  return use;
}
