import { useEffect, useRef, useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import { getDesktopBridge } from '../../../core/transport/get-desktop-bridge.ts';
import { type CaptureOptions, takeCapture } from '../../inspector/take-capture.ts';

/**
 * Collects an app's screens, one at a time, and releases the device after each. The next one has to wait until
 * `onCollected` has taken over the collection, as it is added to that.
 */
export function useScreenCollection(
  app: MobileApp,
  installEngine: CaptureOptions['installEngine'],
  onCollected: (mappingRef: string) => Promise<void>,
) {
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  /** The last capture that could not be closed, so that its device may not be free. */
  const [openCaptureId, setOpenCaptureId] = useState<string>();
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  async function collect(device: DeviceInfo, baseMappingRef: string | null): Promise<void> {
    if (running.current) return;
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
      if (!capture) return;
      captureId = capture.captureId;
      const { id } = await getDesktopBridge().registerInspectorMapping({ captureId, baseMappingRef });
      // Frees the device, which isn't needed for the rest.
      collection.abort();
      await onCollected(id);
    } catch (error) {
      setFailure(error);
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
