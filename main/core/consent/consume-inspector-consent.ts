import type { ConsumeInspectorConsent } from '../ports/consent-ports.ts';
import type { DeviceBridge } from '../ports/device-ports.ts';
import type { AutomationConsentService } from './automation-consent-service.ts';

type ConsumeInspectorConsentOptions = {
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  consentService: Pick<AutomationConsentService, 'consume'>;
};

/** An inspector request names no platform; the connected device tells it. */
export function createConsumeInspectorConsent({
  deviceBridge,
  consentService,
}: ConsumeInspectorConsentOptions): ConsumeInspectorConsent {
  return async function consumeInspectorConsent({ consentTicket, ...request }) {
    const devices = await deviceBridge.listDevices();
    const device = devices.find(
      ({ deviceId, status }) => deviceId === request.deviceId && status === 'READY',
    );
    if (!device) throw new Error('AUTOMATION_DEVICE_UNAVAILABLE');
    const { deviceId, platform } = device;
    const { projectId, appId } = request;
    await consentService.consume(consentTicket, { deviceId, platform, purpose: 'inspect', projectId, appId });
    return request;
  };
}
