import type { DesignCaptureSession } from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import {
  AutomationConsentCancelledError,
  askAutomationConsent,
} from '../../core/data/computer/ask-automation-consent.ts';
import { designCaptureBridge } from '../../core/data/computer/design-capture-bridge.ts';
import { DesignCaptureClientError } from '../../core/data/computer/design-capture-client-error.ts';
import { desktopWorkerClient } from '../../core/data/computer/worker-client.ts';
import { type DevicePreparation, prepareDeviceWork } from '../devices/engine/prepare-device-work.ts';

export type CaptureChoice = {
  projectId: string;
  platform: DiscoveryPlatform;
  device: DeviceInfo;
  /** The project's app on that platform, if it has one. */
  appId: string | null;
};

/** Settles when the device of the capture before has been left; the next one begins only then. */
let left: Promise<unknown> = Promise.resolve();

/** Opens the project's app on a device until the signal fires. Answers null when the user refuses. */
export async function startCapture(
  { projectId, platform, device, appId }: CaptureChoice,
  preparation: DevicePreparation,
): Promise<DesignCaptureSession | null> {
  if (!appId) throw new DesignCaptureClientError('TARGET_MISSING');
  const { signal } = preparation;
  await left;
  signal.throwIfAborted();
  await desktopWorkerClient.assertDevicesFree().catch(() => {
    throw new DesignCaptureClientError('BUSY');
  });
  const readiness = await prepareDeviceWork(projectId, device, preparation);
  if (readiness === 'declined') return null;
  if (readiness !== 'ready') throw new DesignCaptureClientError(readiness);

  const consentTicket = await askConsent({ projectId, device, appId });
  signal.throwIfAborted();
  if (!consentTicket) return null;

  // The ticket names the session also while its app is only being opened. A failure does no harm: the main process ends
  // a session whose pictures nobody reads.
  signal.addEventListener('abort', () => {
    left = designCaptureBridge.stop(consentTicket).catch(() => {});
  });
  const { deviceId } = device;
  const reply = await designCaptureBridge.start({ projectId, platform, deviceId, consentTicket });
  if (!reply.success) {
    throw new DesignCaptureClientError(reply.code, reply.sessionCleanupConfirmed === false);
  }
  signal.throwIfAborted();
  return reply.session;
}

type Asked = { projectId: string; device: DeviceInfo; appId: string };

async function askConsent({ device: { deviceId, platform }, ...app }: Asked): Promise<string | null> {
  try {
    return await askAutomationConsent({ deviceId, platform, purpose: 'design-capture', ...app });
  } catch (error) {
    if (error instanceof AutomationConsentCancelledError) return null;
    throw error;
  }
}
