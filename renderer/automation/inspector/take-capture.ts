import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import {
  AutomationConsentCancelledError,
  askAutomationConsent,
} from '../../core/data/computer/ask-automation-consent.ts';
import { desktopWorkerClient } from '../../core/data/computer/worker-client.ts';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import { type DevicePreparation, prepareDeviceWork } from '../devices/engine/prepare-device-work.ts';

export type CaptureOptions = DevicePreparation & {
  app: MobileApp;
  device: DeviceInfo;
  /** Whether the device is held until the signal fires, so that elements can be checked on it. */
  staysOpen: boolean;
  /** Called when the capture could not be closed on the device. */
  onCloseFailure: (error: unknown) => void;
};

/** Settles when all earlier captures are closed; the next one opens only then. */
let left: Promise<unknown> = Promise.resolve();

/** Opens the app on the device and captures its screen. Answers null when the user refuses. */
export async function takeCapture(options: CaptureOptions): Promise<ScreenCapture | null> {
  const { app, device, signal, staysOpen } = options;
  await left;
  signal.throwIfAborted();
  await desktopWorkerClient.assertDevicesFree();
  const readiness = await prepareDeviceWork(app.projectId, device, options);
  if (readiness === 'declined') return null;
  if (readiness !== 'ready') throw new Error(readiness);

  const place = { projectId: app.projectId, appId: app.id, deviceId: device.deviceId };
  const consentTicket = await askConsent({ ...place, platform: device.platform });
  signal.throwIfAborted();
  if (!consentTicket) return null;

  const bridge = getDesktopBridge();
  const request = { ...place, consentTicket };
  /** The ticket names a capture that has only begun. */
  let openId: string | undefined = consentTicket;
  signal.addEventListener('abort', () => {
    const id = openId;
    if (!id) return;
    left = left
      .then(() => bridge.closeInspector(id))
      .catch((cause) => options.onCloseFailure(new Error('DEVICE_NOT_LEFT', { cause })));
  });
  try {
    const capture = await (staysOpen ? bridge.openInspector(request) : bridge.captureDeviceScreen(request));
    openId = staysOpen ? capture.captureId : undefined;
    return usable(capture, device);
  } catch (error) {
    openId = undefined;
    throw error;
  }
}

async function askConsent(
  work: Omit<Parameters<typeof askAutomationConsent>[0], 'purpose'>,
): Promise<string | null> {
  try {
    return await askAutomationConsent({ ...work, purpose: 'inspect' });
  } catch (error) {
    if (error instanceof AutomationConsentCancelledError) return null;
    throw error;
  }
}

function usable(capture: ScreenCapture, { deviceId }: DeviceInfo): ScreenCapture {
  const isUsable =
    capture.deviceId === deviceId &&
    capture.expiresAt > Date.now() &&
    capture.width > 0 &&
    capture.height > 0;
  if (!isUsable) throw new Error('Invalid capture');
  return capture;
}
