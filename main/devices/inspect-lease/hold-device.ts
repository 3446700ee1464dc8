import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { freeDevice } from '../sessions/free-device.ts';
import { SessionStarts } from '../sessions/session-starts.ts';
import { firstSessionMs } from '../webdriver/session-start-timeout.ts';
import { WebDriverClient } from '../webdriver/webdriver-client.ts';
import { type AdmissionOptions, admitDevice, type WantedDevice } from './admit-device.ts';
import { DeviceNotLeftError } from './device-not-left-error.ts';
import { InspectLease } from './inspect-lease.ts';

const endLimitMs = 5000;
const sweepLimitMs = 30_000;

export type HoldDeviceOptions = AdmissionOptions & { auth: Pick<DesktopAuth, 'requestApi'> };

/** The client has no session yet; one that `work` begins is ended after it. */
export type HeldDevice = { client: WebDriverClient; lease: InspectLease };

/**
 * Keeps a device from everybody else during `work`. Afterwards the device is free, or a `DeviceNotLeftError` says that
 * it may not be. The signal only ends what comes before the work.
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
  const { automationServer: serverUrl } = options;
  const { deviceId, platform } = wanted;
  const sessionStarts = new SessionStarts({ serverUrl, deviceId });
  const client = new WebDriverClient({
    serverUrl,
    platform,
    deviceId,
    transport: sessionStarts.transport,
    ...(iosTarget && { resolveIosTarget: async () => iosTarget }),
  });
  const [outcome] = await Promise.allSettled([work({ client, lease })]);
  const failure = outcome.status === 'rejected' ? outcome.reason : undefined;
  /** Also ends a session that began after its client had given it up. */
  const sweep = async () => {
    await sessionStarts.haveBeenAnswered(timeLimit(firstSessionMs[platform]));
    await freeDevice({ serverUrl, deviceId, platform }, sessionStarts, timeLimit(sweepLimitMs));
  };
  const leave = async (): Promise<void> => {
    await endSession(client)
      .catch(sweep)
      .catch((cause) => {
        // The device stays leased, so that nobody else is given it.
        throw new DeviceNotLeftError(true, failure, leave, { cause });
      });
    if (!(await lease.release())) throw new DeviceNotLeftError(false, failure, leave);
  };
  await leave();
  if (outcome.status === 'rejected') throw failure;
  return outcome.value;
}

async function endSession(client: WebDriverClient): Promise<void> {
  const end = () => client.endSession({ signal: timeLimit(endLimitMs) });
  // Ending the session of a phone that was pulled out fails, but a second try learns that the session is gone.
  await end().catch(end);
}
