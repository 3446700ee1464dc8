/*
 * Takes a device through a whole capture: admission, lease, app start, the caller's work and the
 * return of the device. Admission gathers everything that can refuse the request before a lease
 * exists. After the lease has been taken, failures are held back until the session has been ended
 * and the lease released. If that cannot be confirmed, the caller learns it through the error,
 * even if the work itself went well.
 */
import type { DesignCaptureStartRequest } from '../../../shared/contracts/devices/design-capture.ts';
import { iosSessionFailureCodeOf } from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { IosSigningNotConfiguredError } from '../../../shared/contracts/devices/ios-signing-not-configured-error.ts';
import type { ExecutionCredential } from '../../host/agent/agent-credential.ts';
import type { AgentRegistry } from '../../host/agent/agent-registry.ts';
import { joinSignals, timeLimit } from '../../host/cancellation/cancellation.ts';
import type { AutomationConsentService } from '../../host/consent/automation-consent-service.ts';
import type { DeviceBridge } from '../../host/ports/device-ports.ts';
import type { DesktopAuth } from '../../host/session/desktop-auth.ts';
import { readServerStatus } from '../bridge/read-server-status.ts';
import {
  type IosSessionTarget,
  type ReadIosSigning,
  resolveIosDeviceTarget,
} from '../webdriver/ios-session-target.ts';
import { WebDriverClient } from '../webdriver/webdriver-client.ts';
import { DesignCaptureError } from './design-capture-error.ts';
import { findServerDevice, findTargetApp } from './find-target.ts';
import { InspectLease } from './inspect-lease.ts';

/**
 * Bounds the admission and the first renewal of the lease, not the opening of the app or the work.
 */
const startLimitMs = 30_000;
/**
 * Holds for one attempt to end the session. There may be two, so leaving can take about 10 seconds
 * before the lease is released.
 */
const endLimitMs = 5000;

export type HoldDeviceOptions = {
  auth: Pick<DesktopAuth, 'requestApi'>;
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  consentService: Pick<AutomationConsentService, 'consume'>;
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  readIosSigning: ReadIosSigning;
  /** The local automation server's address. */
  automationServer: string;
};

/**
 * Meant for use inside `work` only: once that settles, the session is ended and the lease given
 * back.
 */
export type HeldDevice = { appIdentifier: string; client: WebDriverClient; lease: InspectLease };

/** Opens the project's app on a device for the time of `work`, and leaves the device free or says that it may not be. */
export function holdDevice(
  options: HoldDeviceOptions,
  request: DesignCaptureStartRequest,
  stopped: AbortSignal,
  work: (device: HeldDevice, signal: AbortSignal) => Promise<void>,
): Promise<void> {
  return options.agentRegistry.withExecutionCredential(async (credential, withdrawn) => {
    // Ends the hold when the credential is withdrawn or the caller stops it, whichever comes
    // first.
    const signal = joinSignals(withdrawn, stopped);
    const start = joinSignals(signal, timeLimit(startLimitMs));
    const { appIdentifier, serverDeviceId, iosTarget } = await admit(options, credential, request, start);

    const { auth, automationServer: serverUrl } = options;
    // Taken after the admission, so a refused request has nothing to give back.
    const lease = await InspectLease.take({
      auth,
      credential,
      projectId: request.projectId,
      deviceId: serverDeviceId,
    });
    // The iOS target was resolved during the admission and is handed over as a ready answer. For
    // Android the option is left out altogether.
    const client = new WebDriverClient({
      serverUrl,
      platform: platformOf(request),
      deviceId: request.deviceId,
      ...(iosTarget && { resolveIosTarget: async () => iosTarget }),
    });
    // Kept instead of thrown, because the device has to be left first, also when the app did not
    // open.
    let failure: unknown;
    try {
      await lease.renew(start);
      await openApp(client, appIdentifier, signal);
      await work({ appIdentifier, client, lease }, signal);
    } catch (error) {
      failure = error;
    }
    // Decides before the work's own failure is thrown. If the app failed with START_FAILED and the
    // device was not left, the code stays START_FAILED with the clean-up unconfirmed; after
    // successful work it is SESSION_CHANGED.
    if (!(await leaveDevice(client, lease))) {
      const code = failure instanceof DesignCaptureError ? failure.code : 'SESSION_CHANGED';
      throw new DesignCaptureError(code, { cleanupUnconfirmed: true, cause: failure });
    }
    if (failure) throw failure;
  });
}

const platformOf = ({ platform }: DesignCaptureStartRequest) => (platform === 'IOS' ? 'ios' : 'android');

type Admission = { appIdentifier: string; serverDeviceId: string; iosTarget: IosSessionTarget | undefined };

/** Everything that must be in order before the device is touched. */
async function admit(
  { auth, consentService, deviceBridge, readIosSigning, automationServer }: HoldDeviceOptions,
  credential: ExecutionCredential,
  request: DesignCaptureStartRequest,
  signal: AbortSignal,
): Promise<Admission> {
  const { projectId, deviceId, consentTicket } = request;
  const platform = platformOf(request);
  // Needs no request, so it comes before everything that does.
  if (!credential.projectIds.includes(projectId)) throw new DesignCaptureError('SESSION_CHANGED');

  const appId = await findTargetApp(auth, request);
  // The request for the app takes no signal. A stop during it has to be noticed here, before the
  // ticket is consumed.
  signal.throwIfAborted();
  // What the ticket must have been given for. It includes the app, so the project has to be read
  // first.
  const work = { deviceId, platform, purpose: 'design-capture', projectId, appId } as const;
  await consentService.consume(consentTicket, work).catch((cause) => {
    throw new DesignCaptureError('CONSENT_REQUIRED', { cause });
  });
  signal.throwIfAborted();

  const devices = await deviceBridge.listDevices();
  // A phone that is connected but not READY is refused just like an absent one.
  const device = devices.find(
    (known) => known.deviceId === deviceId && known.platform === platform && known.status === 'READY',
  );
  if (!device) throw new DesignCaptureError('DEVICE_UNAVAILABLE');
  // Settled before the lease, so that missing signing refuses the request without a device being
  // held for it.
  const iosTarget =
    platform === 'ios'
      ? await resolveIosDeviceTarget(device, credential, signal, readIosSigning).catch(refuseUnsigned)
      : undefined;
  // Gets the whole list and not just the wanted device, because the lookup also reports the
  // inventory to the service.
  const serverDeviceId = await findServerDevice(credential, devices, request, signal);

  const server = await readServerStatus(automationServer, { timeoutMs: startLimitMs, signal });
  if (!server.isReady) throw new DesignCaptureError('ENGINE_UNAVAILABLE');
  return { appIdentifier: appId, serverDeviceId, iosTarget };
}

/**
 * Gives missing signing the code that pages know and lets other errors through. As it does not
 * return, the target keeps its type.
 */
function refuseUnsigned(error: unknown): never {
  if (!(error instanceof IosSigningNotConfiguredError)) throw error;
  throw new DesignCaptureError('IOS_SIGNING_NOT_CONFIGURED', { cause: error });
}

/** The app keeps its data and, where it runs, the screen that it shows. */
async function openApp(client: WebDriverClient, appId: string, signal: AbortSignal): Promise<void> {
  try {
    await client.startSession(appId, { 'appium:noReset': true, 'appium:fullReset': false }, { signal });
  } catch (cause) {
    // An abort is passed on as it is, so that a stopped capture does not look like a failed start.
    if (signal.aborted) throw cause;
    const isIos = client.getDeviceBinding().platform === 'ios';
    // On iOS the cause is narrowed down to a code where possible, with the unknown code as
    // fallback. Other platforms have the one code.
    const code = isIos ? (iosSessionFailureCodeOf(cause) ?? 'IOS_SESSION_FAILURE_UNKNOWN') : 'START_FAILED';
    throw new DesignCaptureError(code, { cause });
  }
}

/** A device whose session did not end stays leased, so that nobody else is given it. */
async function leaveDevice(client: WebDriverClient, lease: InspectLease): Promise<boolean> {
  // A function rather than a promise, so that the second attempt gets a time limit of its own and
  // not the rest of the first.
  const endSession = () => client.endSession({ signal: timeLimit(endLimitMs) });
  try {
    // The server cannot end the session of a phone that was pulled out, but can tell afterwards that it is gone.
    await endSession().catch(endSession);
  } catch {
    // Returns before the release, which is what keeps the lease in place.
    return false;
  }
  // The release has a say as well: if it answers false, the caller treats the device as not left.
  return lease.release();
}
