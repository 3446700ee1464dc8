import type { InspectorOpenRequest } from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { ConsumeInspectorConsent } from '../../core/consent/consume-inspector-consent.ts';
import { captureInspectorScreen, type InspectorOptions, type OnCapture } from './capture-inspector-screen.ts';
import { InspectorSessionManager } from './inspector-session-manager.ts';

export type CreateInspectorOptions = InspectorOptions & {
  consumeInspectorConsent: ConsumeInspectorConsent;
  deviceUse: Pick<DeviceUse, 'whileCapturing'>;
};

/** Shows pages what the automation engine sees of an app: in one capture, or in one that stays open. */
export function createInspector({ consumeInspectorConsent, deviceUse, ...options }: CreateInspectorOptions) {
  const capture = (request: InspectorOpenRequest, onCapture?: OnCapture): Promise<ScreenCapture> =>
    deviceUse.whileCapturing(async () =>
      captureInspectorScreen(options, await consumeInspectorConsent(request), onCapture),
    );
  return {
    captureInspector: (request: InspectorOpenRequest) => capture(request),
    inspectorSessions: new InspectorSessionManager(capture),
  };
}
