/*
 * Turns a device request into the options of a consent window, joins them with the caller's signal
 * and `active` check, and passes on the window's answer.
 */
import type { DeviceConsentDetails } from '../../../shared/contracts/channels/consent-bridge.ts';
import type { AutomationConsentRequest } from '../../../shared/contracts/devices/automation-consent.ts';
import type { ConsentWindowOptions, OpenConsentWindow } from './open-consent-window.ts';

/** Asks whether this work may happen on this device. */
export function openAutomationConsentWindow(
  openConsentWindow: OpenConsentWindow,
  request: AutomationConsentRequest & { appName?: string },
  device: { deviceId: string; model?: string | undefined },
  ending: Pick<ConsentWindowOptions, 'signal' | 'active'>,
): Promise<boolean> {
  // An empty model falls back to the device id just as a missing one does, because `||` is used
  // and not `??`.
  return openConsentWindow({
    page: 'consent',
    channel: 'automation-consent',
    argument: '--vostrel-automation-consent',
    details: { request, deviceName: device.model || device.deviceId } satisfies DeviceConsentDetails,
    ...ending,
  });
}
