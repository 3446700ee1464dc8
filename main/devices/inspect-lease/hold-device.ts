import { timeLimit } from '../../host/cancellation/cancellation.ts';
import type { DesktopAuth } from '../../host/session/desktop-auth.ts';
import { WebDriverClient } from '../webdriver/webdriver-client.ts';
import { type AdmissionOptions, admitDevice, type WantedDevice } from './admit-device.ts';
import { DeviceNotLeftError } from './device-not-left-error.ts';
import { InspectLease } from './inspect-lease.ts';

const endLimitMs = 5000;

export type HoldDeviceOptions = AdmissionOptions & { auth: Pick<DesktopAuth, 'requestApi'> };

/** The client has no session yet; one that `work` begins is ended after it. */
export type HeldDevice = { client: WebDriverClient; lease: InspectLease };

/**
 * Keeps a device from everybody else for the time of `work`, and leaves it free or says that it may not be. The signal
 * ends only what comes before the work.
 */
export async function holdDevice<Result>(
  options: HoldDeviceOptions,
  wanted: WantedDevice & { durationMinutes?: number },
  signal: AbortSignal,
  work: (device: HeldDevice) => Promise<Result>,
): Promise<Result> {
  const { serverDeviceId, iosTarget } = await admitDevice(options, wanted, signal);
  options.onStage?.('lease-create');
  const lease = await InspectLease.take({ ...wanted, auth: options.auth, deviceId: serverDeviceId });
  const client = new WebDriverClient({
    serverUrl: options.automationServer,
    platform: wanted.platform,
    deviceId: wanted.deviceId,
    ...(iosTarget && { resolveIosTarget: async () => iosTarget }),
  });
  const [outcome] = await Promise.allSettled([work({ client, lease })]);
  const failure = outcome.status === 'rejected' ? outcome.reason : undefined;
  await leaveDevice(client, lease, failure);
  if (outcome.status === 'rejected') throw failure;
  return outcome.value;
}

/** A device whose session did not end stays leased, so that nobody else is given it. */
async function leaveDevice(client: WebDriverClient, lease: InspectLease, workFailure: unknown) {
  const endSession = () => client.endSession({ signal: timeLimit(endLimitMs) });
  try {
    // The server cannot end the session of a phone that was pulled out, but can tell afterwards that it is gone.
    await endSession().catch(endSession);
  } catch (cause) {
    throw new DeviceNotLeftError(true, workFailure, { cause });
  }
  if (!(await lease.release())) throw new DeviceNotLeftError(false, workFailure);
}
