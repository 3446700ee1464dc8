import type { InspectorOpenRequest } from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { ConsumeInspectorConsent } from '../../core/consent/consume-inspector-consent.ts';
import { DeviceNotLeftError } from '../inspect-lease/device-not-left-error.ts';
import { captureInspectorScreen, type InspectorOptions, type OnCapture } from './capture-inspector-screen.ts';
import { InspectorSessionManager } from './inspector-session-manager.ts';

export type CreateInspectorOptions = InspectorOptions & {
  consumeInspectorConsent: ConsumeInspectorConsent;
  deviceUse: Pick<DeviceUse, 'whileCapturing'>;
};

/** Shows pages what the automation engine sees of an app: in one capture, or in one that stays open. */
export function createInspector({ consumeInspectorConsent, deviceUse, ...options }: CreateInspectorOptions) {
  /** By consent ticket, which names a capture before there is one. */
  const running = new Map<string, { givenUp: AbortController; over: Promise<ScreenCapture> }>();

  function capture(request: InspectorOpenRequest, onCapture?: OnCapture): Promise<ScreenCapture> {
    const { consentTicket } = request;
    const givenUp = new AbortController();
    const over = deviceUse.whileCapturing(async () => {
      const selection = await consumeInspectorConsent(request);
      return captureInspectorScreen({ ...options, givenUp: givenUp.signal }, selection, onCapture);
    });
    running.set(consentTicket, { givenUp, over });
    return over.finally(() => running.delete(consentTicket));
  }

  const inspectorSessions = new InspectorSessionManager(capture);
  return {
    captureInspector: (request: InspectorOpenRequest) => capture(request),
    inspectorSessions,
    /** Ends a capture, or by its ticket one that has only begun. Fails when the device could not be left. */
    async closeInspector(id: string): Promise<void> {
      const begun = running.get(id);
      if (!begun) return inspectorSessions.close(id);
      begun.givenUp.abort();
      await begun.over.catch((failure) => {
        if (failure instanceof Error && failure.cause instanceof DeviceNotLeftError) throw failure;
      });
    },
  };
}
