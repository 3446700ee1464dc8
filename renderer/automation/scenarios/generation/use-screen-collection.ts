import { useEffect, useRef, useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import { getDesktopBridge } from '../../../core/transport/get-desktop-bridge.ts';
import { type CaptureOptions, takeCapture } from '../../inspector/take-capture.ts';

/** Collects an app's screens, one at a time, and releases the device after each. */
export function useScreenCollection(app: MobileApp, installEngine: CaptureOptions['installEngine']) {
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  /** The last capture that could not be closed, so that its device may not be free. */
  const [openCaptureId, setOpenCaptureId] = useState<string>();
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  /** Answers the id of the collection; undefined after a failure or a refusal. */
  async function collect(device: DeviceInfo, baseMappingRef: string | null): Promise<string | undefined> {
    if (running.current) return undefined;
    const collection = new AbortController();
    running.current = collection;
    setIsBusy(true);
    setFailure(undefined);
    setOpenCaptureId(undefined);
    let captureId: string | undefined;
    try {
      const capture = await takeCapture({
        app,
        device,
        installEngine,
        signal: collection.signal,
        staysOpen: true,
        onCloseFailure: () => setOpenCaptureId(captureId),
      });
      if (!capture) return undefined;
      captureId = capture.captureId;
      return (await getDesktopBridge().registerInspectorMapping({ captureId, baseMappingRef })).id;
    } catch (error) {
      setFailure(error);
      return undefined;
    } finally {
      collection.abort();
      running.current = undefined;
      setIsBusy(false);
    }
  }

  async function retryCleanup(captureId: string): Promise<void> {
    setIsBusy(true);
    try {
      await getDesktopBridge().closeInspector(captureId);
      setOpenCaptureId(undefined);
    } catch {
      // The notice stays.
    } finally {
      setIsBusy(false);
    }
  }

  return {
    isBusy,
    failure,
    collect,
    retryCleanup: openCaptureId && (() => void retryCleanup(openCaptureId)),
  };
}
