import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DeviceSessionState } from '../../../shared/contracts/devices/device-session-state.ts';
import type { KnownSession } from '../webdriver/known-sessions.ts';
import { deviceKeyOf, sessionDeviceFromCapabilities } from './session-device.ts';

/** Reads a path of the automation server. */
type ReadValue = (path: string) => Promise<{ status: number; value: unknown }>;

const mostDevices = 100;
const mostSessions = 100;

/**
 * Tells on which devices the automation server holds a session. A device counts as free only when the server
 * listed all of its sessions and named the device of each.
 */
export async function readDeviceSessionStates(
  devices: readonly DeviceInfo[],
  readValue: ReadValue,
  knownSessions: readonly KnownSession[],
): Promise<DeviceSessionState[]> {
  const { keys, isComplete } = await readListedSessions(readValue).catch(() => nothingListed);
  const connected = new Set(keys);
  if (!isComplete) {
    const listed = new Set(devices.map(deviceKeyOf));
    const candidates = knownSessions.filter((session) => listed.has(deviceKeyOf(session)));
    for (const key of await Promise.all(candidates.map((session) => confirmSession(readValue, session))))
      if (key) connected.add(key);
  }
  return devices.slice(0, mostDevices).map((device) => ({
    deviceId: device.deviceId,
    platform: device.platform,
    state: connected.has(deviceKeyOf(device)) ? 'CONNECTED' : isComplete ? 'DISCONNECTED' : 'UNKNOWN',
  }));
}

type ListedSessions = { keys: string[]; isComplete: boolean };
const nothingListed: ListedSessions = { keys: [], isComplete: false };

async function readListedSessions(readValue: ReadValue): Promise<ListedSessions> {
  let reply = await readValue('/appium/sessions');
  // Older servers have the list only at this address.
  if (reply.status === 404 || reply.status === 405) reply = await readValue('/sessions');
  const { status, value } = reply;
  if (status !== 200 || !Array.isArray(value) || value.length > mostSessions) return nothingListed;
  const devices = value.map((entry) => sessionDeviceFromCapabilities(entry?.capabilities));
  return {
    keys: devices.flatMap((device) => (device ? deviceKeyOf(device) : [])),
    isComplete: !devices.includes(undefined),
  };
}

/** Asks for one session that this application began; returns its device's key if it is still there. */
async function confirmSession(readValue: ReadValue, session: KnownSession): Promise<string | undefined> {
  try {
    const path = `/session/${encodeURIComponent(session.sessionId)}/appium/capabilities`;
    const { status, value } = await readValue(path);
    const device = sessionDeviceFromCapabilities(unwrapCapabilities(value));
    const key = deviceKeyOf(session);
    return status === 200 && device && deviceKeyOf(device) === key ? key : undefined;
  } catch {
    return undefined;
  }
}

function unwrapCapabilities(value: unknown): unknown {
  const inner =
    value && typeof value === 'object' && 'capabilities' in value ? value.capabilities : undefined;
  return inner && typeof inner === 'object' ? inner : value;
}
