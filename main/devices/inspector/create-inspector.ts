import type { ConsumeInspectorConsent } from '../../core/ports/consent-ports.ts';
import type { CaptureInspectorScreen, InspectorSessions } from '../../core/ports/worker-ports.ts';
import { captureInspectorScreen, type InspectorOptions } from './capture-inspector-screen.ts';
import { InspectorSessionManager } from './inspector-session-manager.ts';

export type CreateInspectorOptions = InspectorOptions & {
  consumeInspectorConsent: ConsumeInspectorConsent;
  /** Refuses while something else uses a device. */
  deviceUse: { whileCapturing<Result>(work: () => Promise<Result>): Promise<Result> };
};

/** Shows pages what the automation engine sees of an app. */
export function createInspector({ consumeInspectorConsent, deviceUse, ...options }: CreateInspectorOptions): {
  inspectorSessions: InspectorSessions;
  captureInspectorScreen: CaptureInspectorScreen;
} {
  return {
    inspectorSessions: new InspectorSessionManager((request, onCapture) =>
      deviceUse.whileCapturing(async () =>
        captureInspectorScreen(options, await consumeInspectorConsent(request), onCapture),
      ),
    ),
    captureInspectorScreen: (selection) => captureInspectorScreen(options, selection),
  };
}
