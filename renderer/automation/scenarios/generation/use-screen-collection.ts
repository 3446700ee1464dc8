import { useEffect, useRef, useState } from 'react';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import {
  AutomationConsentCancelledError,
  askAutomationConsent,
} from '../../../core/native-ports/devices/automation-consent.ts';
import { requireDesktopConnection } from '../../../core/native-ports/devices/require-desktop-connection.ts';
import { OpenCapture } from './open-capture.ts';

type Collection = {
  deviceId: string;
  /** The screens that the new one is added to. */
  baseMappingRef: string | null;
};

/** Takes what can be used on an app's screens, one screen at a time, and leaves the device after each. */
export function useScreenCollection(projectId: string, app: MobileApp) {
  const [capture] = useState(() => new OpenCapture());
  const [isBusy, setIsBusy] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const [isDeviceHeld, setIsDeviceHeld] = useState(false);
  const isRunning = useRef(false);
  const isGone = useRef(false);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      capture.close().catch(() => {});
    };
  }, [capture]);

  const leaveDevice = () =>
    capture.close().then(
      () => setIsDeviceHeld(false),
      () => setIsDeviceHeld(true),
    );

  async function register({ deviceId, baseMappingRef }: Collection): Promise<string | undefined> {
    await capture.close();
    const place = { deviceId, projectId, appId: app.id };
    const consentTicket = await askAutomationConsent({ ...place, platform: 'android', purpose: 'inspect' });
    if (isGone.current) return undefined;
    const bridge = requireDesktopConnection();
    const { captureId } = await bridge.openInspector({ ...place, consentTicket });
    capture.hold(captureId);
    if (isGone.current) return undefined;
    return (await bridge.registerInspectorMapping({ captureId, baseMappingRef })).id;
  }

  /** Runs one thing at a time; a second press does nothing. */
  async function exclusively<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setIsBusy(true);
    try {
      return await work();
    } finally {
      isRunning.current = false;
      setIsBusy(false);
    }
  }

  return {
    isBusy,
    hasFailed,
    /** The last capture could not be closed, so its device may not be free. */
    isDeviceHeld,
    /** Answers the collected screens, or nothing when that failed or the user said no. */
    collect: (collection: Collection) =>
      exclusively(async () => {
        setHasFailed(false);
        try {
          return await register(collection);
        } catch (error) {
          setHasFailed(!(error instanceof AutomationConsentCancelledError));
          return undefined;
        } finally {
          await leaveDevice();
        }
      }),
    retryCleanup: () => exclusively(leaveDevice),
  };
}

export type ScreenCollection = ReturnType<typeof useScreenCollection>;
