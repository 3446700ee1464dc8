import type { DesignCaptureSession } from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import {
  AutomationConsentCancelledError,
  askAutomationConsent,
} from '../../core/data/computer/ask-automation-consent.ts';
import { designCaptureBridge } from '../../core/data/computer/design-capture-bridge.ts';
import { DesignCaptureClientError } from '../../core/data/computer/design-capture-client-error.ts';
import { type DevicePreparation, prepareDeviceWork } from '../devices/engine/prepare-device-work.ts';

export type CaptureChoice = {
  projectId: string;
  platform: DiscoveryPlatform;
  device: DeviceInfo;
  /** The project's app on that platform, if it has one. */
  appId: string | null;
};

/** Opens the project's app on a device. Answers null when the user refuses the engine or the consent. */
export async function startCapture(
  { projectId, platform, device, appId }: CaptureChoice,
  preparation: DevicePreparation,
): Promise<DesignCaptureSession | null> {
  if (!appId) throw new DesignCaptureClientError('TARGET_MISSING');
  const { signal } = preparation;
  const readiness = await prepareDeviceWork(projectId, device, preparation);
  if (readiness === 'declined') return null;
  if (readiness !== 'ready') throw new DesignCaptureClientError(readiness);

  const consentTicket = await askConsent({ projectId, device, appId });
  signal.throwIfAborted();
  if (!consentTicket) return null;

  const { deviceId } = device;
  const reply = await designCaptureBridge.start({ projectId, platform, deviceId, consentTicket });
  if (!reply.success) {
    throw new DesignCaptureClientError(reply.code, reply.sessionCleanupConfirmed === false);
  }
  if (signal.aborted) stopCapture(reply.session);
  signal.throwIfAborted();
  return reply.session;
}

/** A failure does no harm: the main process ends a session whose pictures nobody reads. */
export function stopCapture({ sessionId }: DesignCaptureSession): void {
  designCaptureBridge.stop(sessionId).catch(() => {});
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
