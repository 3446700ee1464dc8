import type {
  InspectorCaptureRequest,
  InspectorOpenRequest,
} from '../../../shared/contracts/devices/inspector.ts';
import type { AutomationConsentService, ConnectedDevices } from './automation-consent-service.ts';

type ConsumeInspectorConsentOptions = {
  deviceBridge: ConnectedDevices;
  consentService: Pick<AutomationConsentService, 'consume'>;
};

/** Uses up the ticket of an inspector request and answers the request without it. */
export type ConsumeInspectorConsent = (request: InspectorOpenRequest) => Promise<InspectorCaptureRequest>;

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
