/*
 * Opens a project's app on a leased device, runs the caller's work and lets the device go again.
 * The project, its app and the user's consent are checked first; then holdDevice supplies the
 * client and the lease, the lease is renewed, the app is opened and the work begins. Failures on
 * the way are turned into DesignCaptureError codes, and a device that could not be left is marked
 * as such.
 */
import type { DesignCaptureStartRequest } from '../../../shared/contracts/devices/design-capture.ts';
import { iosSessionFailureCodeOf } from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { IosSigningNotConfiguredError } from '../../../shared/contracts/devices/ios-signing-not-configured-error.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import { DeviceNotLeftError } from '../inspect-lease/device-not-left-error.ts';
import { DeviceRefusedError } from '../inspect-lease/device-refused-error.ts';
import { type HoldDeviceOptions, holdDevice } from '../inspect-lease/hold-device.ts';
import { leaseMinutes } from '../inspect-lease/inspect-lease.ts';
import { AppObstacleError } from '../webdriver/app-obstacle-error.ts';
import { firstSessionMs } from '../webdriver/session-start-timeout.ts';
import type { WebDriverClient } from '../webdriver/webdriver-client.ts';
import { DesignCaptureError } from './design-capture-error.ts';
import { findTargetApp } from './find-target-app.ts';

/** The devices are listed twice before the app opens, and a busy Mac takes its time for that. */
const startLimitMs = 120_000;

export type HoldAppOptions = HoldDeviceOptions & {
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  consentService: Pick<AutomationConsentService, 'consume'>;
};

export type HeldApp = {
  appIdentifier: string;
  client: WebDriverClient;
  renewLease: (signal: AbortSignal) => Promise<void>;
};

/** Opens the project's app on a device for the time of `work`, and leaves the device free or says that it may not be. */
export function holdApp(
  options: HoldAppOptions,
  request: DesignCaptureStartRequest,
  stopped: AbortSignal,
  work: (app: HeldApp, signal: AbortSignal) => Promise<void>,
): Promise<void> {
  const { projectId, deviceId } = request;
  const platform = request.platform === 'IOS' ? 'ios' : 'android';
  const hold = options.agentRegistry.withExecutionCredential(async (credential, withdrawn) => {
    // Comes first, so that a project outside the credential costs neither a request nor the
    // ticket.
    if (!credential.projectIds.includes(projectId)) throw new DesignCaptureError('SESSION_CHANGED');
    const signal = joinSignals(withdrawn, stopped);
    // `signal` lasts for the whole hold, while `start` also runs out after 120 seconds. The work
    // gets `signal`, or a capture would end with the time limit of its start.
    const start = joinSignals(signal, timeLimit(startLimitMs));
    const appIdentifier = await findTargetApp(options.auth, request);
    // findTargetApp takes no signal, so a stop during its request is noticed here, before the
    // ticket is used up.
    start.throwIfAborted();
    // The consent is asked for exactly this device, project and app, which is why the app has to
    // be known beforehand.
    const consented = {
      deviceId,
      platform,
      purpose: 'design-capture',
      projectId,
      appId: appIdentifier,
    } as const;
    await options.consentService.consume(request.consentTicket, consented).catch((cause) => {
      throw new DesignCaptureError('CONSENT_REQUIRED', { cause });
    });
    start.throwIfAborted();

    const wanted = { credential, projectId, deviceId, platform, durationMinutes: leaseMinutes } as const;
    await holdDevice(options, wanted, start, async ({ client, lease }) => {
      // Translated here and not just at the end: if the device cannot be left either, only a
      // DesignCaptureError keeps its code, and any other work failure becomes SESSION_CHANGED.
      const renewLease = (limit: AbortSignal) => lease.renew(limit).catch(failAsDesignCapture);
      await renewLease(start);
      // Opening runs under `signal` and has a limit of its own for each platform, so time spent on
      // the checks is not taken from it.
      await lease.keepDuring(signal, () => openApp(client, appIdentifier, signal));
      await work({ appIdentifier, client, renewLease }, signal);
    });
  });
  return hold.catch(failAsDesignCapture);
}

/** Turns the failures that all device work shares into the codes that pages know for this feature. */
function failAsDesignCapture(cause: unknown): never {
  if (cause instanceof DeviceRefusedError) throw new DesignCaptureError(cause.code, { cause });
  if (cause instanceof IosSigningNotConfiguredError) {
    throw new DesignCaptureError('IOS_SIGNING_NOT_CONFIGURED', { cause });
  }
  if (cause instanceof DeviceNotLeftError) {
    // The reason for the failed work outlives the failed clean-up. START_FAILED stays START_FAILED
    // with the clean-up unconfirmed; work that failed with some other error gives SESSION_CHANGED.
    const { workFailure } = cause;
    const code = workFailure instanceof DesignCaptureError ? workFailure.code : 'SESSION_CHANGED';
    throw new DesignCaptureError(code, { cleanupUnconfirmed: true, cause });
  }
  // A DesignCaptureError passes unchanged, so it does no harm that a renewal's failure comes
  // through here twice.
  throw cause;
}

/** Opens the app without resetting it: it keeps its data and, if it runs, its present screen. */
async function openApp(client: WebDriverClient, appId: string, signal: AbortSignal): Promise<void> {
  const { platform } = client.getDeviceBinding();
  try {
    const limits = { signal, sessionStartTimeoutMs: firstSessionMs[platform] };
    await client.startSession(appId, { 'appium:noReset': true, 'appium:fullReset': false }, limits);
  } catch (cause) {
    // A start that was stopped is not reported as a failed one.
    if (signal.aborted) throw cause;
    // An AppObstacleError gives START_FAILED on iOS too. Other iOS failures get a code of their
    // own, or the unknown one if none fits.
    const isIosFailure = platform === 'ios' && !(cause instanceof AppObstacleError);
    const code = isIosFailure
      ? (iosSessionFailureCodeOf(cause) ?? 'IOS_SESSION_FAILURE_UNKNOWN')
      : 'START_FAILED';
    throw new DesignCaptureError(code, { cause });
  }
}
